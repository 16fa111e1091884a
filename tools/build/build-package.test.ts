import assert from 'node:assert/strict';
import { createPublicKey, generateKeyPairSync, verify } from 'node:crypto';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, test } from 'node:test';
import { allowMapTiles, nameSiteOwner, nameVersion, pageForms, versionAddresses } from './pages';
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
    assert.match(first, /src="\/app\.js\?v=[0-9a-f]{10}" defer/);
    assert.match(first, /href="\/app"/);
    writeFileSync(join(folder, 'app.js'), 'two');
    assert.notEqual(versionAddresses('index.html', page, folder), first);
    const named = () => nameVersion('<html lang="en">', [join(folder, 'app.js'), join(folder, 'later.js')]);
    writeFileSync(join(folder, 'later.js'), 'one');
    const before = named();
    assert.match(before, /^<html lang="en" data-version="[0-9a-f]{10}">$/);
    writeFileSync(join(folder, 'later.js'), 'two');
    assert.notEqual(named(), before);
    assert.throws(
      () => versionAddresses('index.html', '<script src="/gone.js"></script>', folder),
      /index\.html names \/gone\.js/,
    );
    assert.throws(
      () => byShippedName(['src/a/x.css', 'src/b/x.css'], name => name),
      /src\/a\/x\.css and src\/b\/x\.css/,
    );
  });

  test('map tiles come only from an https origin', () => {
    const policy = `img-src 'self' data: blob:; style-src 'self'`;
    assert.match(allowMapTiles(policy, 'https://tiles.example.com'), /blob: https:\/\/tiles\.example\.com; style-src/);
    assert.equal(allowMapTiles(policy, undefined), policy);
    assert.throws(() => allowMapTiles(policy, `https://x; script-src *`), /https origin/);
  });

  test('the website names whoever runs the service, and nothing else gets into it', () => {
    const page = '<a href="mailto:halo@kuvo.example">';
    assert.equal(nameSiteOwner(page, {}), page);
    assert.equal(nameSiteOwner(page, { KUVO_SUPPORT_ADDRESS: 'a@b.example' }), '<a href="mailto:a@b.example">');
    assert.throws(() => nameSiteOwner(page, { KUVO_SUPPORT_ADDRESS: 'a@b"><script>' }), /must look like/);
  });

  test('the manifest describes the archive, and its signature holds for just these bytes', () => {
    const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 3072 });
    const archive = Buffer.from('archive');
    const manifest = uiManifest(archive, 3, privateKey, new Date(0));
    assert.match(manifest.version, /^ui-[0-9a-f]{20}$/);
    assert.equal(manifest.package_url, `/mobile-ui/ui-package.zip?v=${manifest.version}`);
    assert.equal(manifest.signature.length, 512);
    const signature = Buffer.from(manifest.signature, 'base64');
    assert.ok(verify('sha256', archive, createPublicKey(privateKey), signature));
    assert.ok(!verify('sha256', Buffer.from('archivf'), createPublicKey(privateKey), signature));
  });
});
