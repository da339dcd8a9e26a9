import { expect, test } from 'vitest'
import { vaiParaARede } from './trabalhador'

test.each([
  ['/app/tarvo-campo.apk?v=1800000000000', true],
  ['/app/TARVO.APK', true],
  ['/v', true],
  ['/v/3f9a', true],
  ['/v?codigo=3f9a', true],
  ['/c/x1', true],
  ['/assinatura/org/token', true],
  ['/api/arquivos/contrato.pdf?s=1', true],
  ['/vistorias', false],
  ['/app/clientes', false],
  ['/app/campo?arquivo=manual.apk.pdf', false],
  ['/', false],
])('%s vai para a rede: %s', (caminho, vai) => expect(vaiParaARede(caminho)).toBe(vai))
