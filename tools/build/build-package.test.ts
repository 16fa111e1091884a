/*
 * Tries the steps of the package build one by one, on short texts and files in temporary folders,
 * without a run of the whole build. Page steps take a source and give back the changed text, so
 * most checks compare strings. Where input must stop the build, the test expects an error that
 * names the culprit or the rule.
 */
import assert from 'node:assert/strict';
import { createPublicKey, generateKeyPairSync, verify } from 'node:crypto';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, test } from 'node:test';
import { allowMapTiles, contentTag, nameSiteOwner, pageForms, versionAddresses } from './pages';
import { byShippedName } from './source-files';
import { uiManifest } from './ui-manifest';

describe('the package build', () => {
  test('the main page ships for the device and for browsers', () => {
    const forms = pageForms('index.html', '<html lang="en" data-pos-bridge-host="android"><p>x</p>');
    assert.deepEqual([...forms.keys()], ['index.html', 'app.html']);
    assert.equal(forms.get('app.html'), '<html lang="en"><p>x</p>');
  });

  test('addresses get the version of what they name, and a missing or doubled script stops the build', () => {
    const folder = mkdtempSync(join(tmpdir(), 'ui-'));
    writeFileSync(join(folder, 'app.js'), 'one');
    const page = '<script src="/app.js" defer></script><a href="/app">App</a>';
    const first = versionAddresses('index.html', page, folder);
    // The version is ten hex digits taken from the file's content. The link to `/app` stays bare,
    // since anchors are not among the tags that get one.
    assert.match(first, /src="\/app\.js\?v=[0-9a-f]{10}" defer/);
    assert.match(first, /href="\/app"/);
    // Page and file name stay the same here, so the new content alone must change the address.
    writeFileSync(join(folder, 'app.js'), 'two');
    assert.notEqual(versionAddresses('index.html', page, folder), first);
    assert.throws(
      () => versionAddresses('index.html', '<script src="/gone.js"></script>', folder),
      /index\.html names \/gone\.js/,
    );
    // Folders don't count in the flat package: both paths come down to `x.css`.
    assert.throws(
      () => byShippedName(['src/a/x.css', 'src/b/x.css'], name => name),
      /src\/a\/x\.css and src\/b\/x\.css/,
    );
  });

  test('the version of what pages load later is another as soon as one file is', () => {
    const files = ['app.js', 'later.js'].map(name => join(mkdtempSync(join(tmpdir(), 'ui-')), name));
    for (const file of files) writeFileSync(file, 'one');
    const first = contentTag(...files);
    assert.equal(contentTag(...files), first);
    // Changes the second file, so a tag taken from the first alone would not pass.
    writeFileSync(files[1]!, 'two');
    assert.notEqual(contentTag(...files), first);
  });

  test('map tiles come only from an https origin', () => {
    const policy = `<html lang="en"><meta content="img-src 'self' data: blob:; style-src 'self'">`;
    const page = allowMapTiles(policy, 'https://tiles.example.com');
    assert.match(page, /blob: https:\/\/tiles\.example\.com; style-src/);
    assert.ok(page.startsWith('<html lang="en" data-map-tiles='), "a service finds the page's language there");
    assert.equal(allowMapTiles(policy, undefined), policy);
    // The origin is written into the policy as it stands, where a semicolon would begin another
    // directive.
    assert.throws(() => allowMapTiles(policy, `https://x; script-src *`), /https origin/);
  });

  test('the website names whoever runs the service, and nothing else gets into it', () => {
    const page = '<a href="mailto:halo@kuvo.example">';
    assert.equal(nameSiteOwner(page, {}), page);
    assert.equal(nameSiteOwner(page, { KUVO_SUPPORT_ADDRESS: 'a@b.example' }), '<a href="mailto:a@b.example">');
    // The value lands inside an attribute, which a quote would end early.
    assert.throws(() => nameSiteOwner(page, { KUVO_SUPPORT_ADDRESS: 'a@b"><script>' }), /must look like/);
  });

  test('the manifest describes the archive, and its signature holds for just these bytes', () => {
    const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 3072 });
    const archive = Buffer.from('archive');
    // The count of files and the time are plain arguments, so the test needs no folder and no
    // clock.
    const manifest = uiManifest(archive, 3, privateKey, new Date(0));
    assert.match(manifest.version, /^ui-[0-9a-f]{20}$/);
    assert.equal(manifest.package_url, `/mobile-ui/ui-package.zip?v=${manifest.version}`);
    // A signature by a 3072-bit key has 384 bytes, and base64 turns each 3 bytes into 4
    // characters: 512 without padding.
    assert.equal(manifest.signature.length, 512);
    const signature = Buffer.from(manifest.signature, 'base64');
    assert.ok(verify('sha256', archive, createPublicKey(privateKey), signature));
    // One changed letter is enough for the signature to fail.
    assert.ok(!verify('sha256', Buffer.from('archivf'), createPublicKey(privateKey), signature));
  });
});
