/*
 * Checks the lock on fields managed by the accountant at three points: the data let through before
 * a write, the sentence shown when the server refuses one, and the seal beside a field. The write
 * cases pass their own delete marker and stored record, so they need no database.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, onTestFinished, test } from 'vitest'
import { type PedidoDeGravacao, protegerCamposTravados } from '@/data/contador/gravacaoComATrava'
import { camposGerenciados } from '@/data/contador/mapeamentos'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { seloDoCampo } from '@/data/contador/seloDoCampo'
import { instalarTravaDoContador } from '@/data/gravacao/contador'

/**
 * Plays the delete marker: `ehApagar` recognises it in the request and `apagar` puts it in the
 * result.
 */
const X = 'apagar'
const antes = { regimeTributario: 'real', fiscal: { cnae: '1', serieDps: '2' }, esocial: { fpas: '515' } }

// The columns are mode, requested data, data let through and fields held back. In a merge, a
// locked field equal to the stored one is dropped without being reported, while `fiscal: {}` means
// emptying the map: it becomes a delete of `serieDps` and keeps `cnae`. An update that sends the
// whole map gets `cnae` '1' put back, as replacing the map would lose it.
test.each<[PedidoDeGravacao['modo'], object, object, string[]]>([
  [
    'criar',
    { nome: 'A', regimeTributario: 'real', fiscal: { cnae: '1' } },
    { nome: 'A', fiscal: {} },
    ['fiscal.cnae', 'regimeTributario'],
  ],
  ['mesclar', { regimeTributario: 'real', fap: 1 }, { fap: 1 }, []],
  ['mesclar', { fiscal: {}, esocial: {} }, { fiscal: { serieDps: X } }, ['esocial.fpas', 'fiscal.cnae']],
  ['mesclar', { fiscal: { cnae: '9' }, esocial: null }, {}, ['esocial.fpas', 'fiscal.cnae']],
  [
    'atualizar',
    { fiscal: { serieDps: '3', regime: 'mei' } },
    { fiscal: { cnae: '1', serieDps: '3' } },
    ['fiscal.cnae', 'fiscal.regime'],
  ],
  ['atualizar', { esocial: X }, { esocial: { fpas: '515' } }, ['esocial.fpas']],
  ['atualizar', { 'fiscal.cnae': '9', 'fiscal.serieDps': '3' }, { 'fiscal.serieDps': '3' }, ['fiscal.cnae']],
  ['atualizar', { 'gerenciadoPelaCentral.x': 1 }, {}, ['gerenciadoPelaCentral']],
])('%s com %j', (modo, pedidos, dados, mantidos) =>
  expect(
    protegerCamposTravados({
      colecao: 'empresas',
      doc: null,
      modo,
      antes: modo === 'criar' ? null : antes,
      dados: pedidos,
      ehApagar: valor => valor === X,
      apagar: () => X,
    }),
  ).toEqual({ dados, mantidos }),
)

test('sem campo que trave, nem o selo é gerenciado', () => {
  for (const doc of [null, 'servicos_fiscais'])
    expect(camposGerenciados('config', doc)).toEqual({ topo: [], mapas: {} })
})

test('a recusa do servidor diz quais campos são do contador', () => {
  instalarTravaDoContador({ ligada: () => true, carregar: () => import('@/data/contador/gravacaoComATrava') })
  // Takes the lock out again even when an assertion fails, so it does not leak into the tests that
  // follow.
  onTestFinished(() => instalarTravaDoContador(null))
  const frase = (depois: object) =>
    recusaDaTrava(new ErroDaNuvem('permission-denied', ''), { oQue: 'gravar', colecao: 'empresas', antes, depois })
  // The empty `fiscal` names no field, yet it would erase the stored CNAE '1', so that field is
  // listed too.
  expect(frase({ regimeTributario: 'mei', 'esocial.fpas': '1', fiscal: {} })).toContain(
    'O servidor recusou gravar: os campos "Regime tributário", "Código FPAS" e "CNAE principal" são preenchidos pelo contador',
  )
  // Locked values equal to the stored ones are not blamed for the refusal.
  expect(frase({ ...antes, nome: 'Outro' })).not.toContain('contador')
})

const RELIGADA = { acesso: true, trava: true, motivo: 'trava-religada' }

test.each([
  [{ ativadaEm: 'x' }, 'congelado', '5', 'Última publicação do contador (01/03/2026) — a Central está desligada.'],
  [{}, 'publicado', '1', null],
  [RELIGADA, 'herdado', '3', 'Herdado — ainda não conferido pelo contador (desde 01/03/2026).'],
  [
    RELIGADA,
    'publicado',
    '7',
    'Gerenciado pelo Contador — vale desde 01/03/2026. A Central foi religada sem divergência.',
  ],
] as const)('o selo com %j e %s', (marca, estado, codigo, texto) =>
  expect(seloDoCampo({ marca, selo: { estado, em: '2026-03-01' } })).toMatchObject({ estado: codigo, texto }),
)
