import { expect, test } from 'vitest'
import { jaAtualizou } from './aparelho'
import { plataformaDoAparelho } from './plataforma'

const TABLET = 'Mozilla/5.0 (Linux; Android 11; SM-T500 Build/RP1A) TarvoApp/2.3 (41)'
const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)'

test.each([
  ['Android', 'SM-T500 Build/RP1A', TABLET],
  ['iPhone', 'iPhone', 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)'],
  ['Windows', 'Computador Windows', WINDOWS],
  ['Desconhecida', 'Aparelho', 'curl/8'],
])('%s: %s', (plataforma, modelo, navegador) => expect(plataformaDoAparelho(navegador)).toEqual({ plataforma, modelo }))

test.each([
  ['a versão pedida ainda não entrou', { atualizar: true, atualizarVersaoBase: '2.3 (41)' }, false],
  ['a versão mudou', { atualizar: true, atualizarVersaoBase: '2.2 (40)' }, true],
  ['sem a base, vale a última que rodou', { atualizar: true, versaoApp: '2.2 (40)' }, true],
  ['ninguém pediu', { versaoApp: '2.2 (40)' }, false],
])('%s', (_, guardado, atualizou) => expect(jaAtualizou(guardado, '2.3 (41)')).toBe(atualizou))
