/*
 * Checks what a new contract finds when the client already has others: which of them are charged
 * on its first day, whether the post of the same name can be carried on, and the warnings worded
 * from that. The cases share one contract, one post and a builder of contract endings, and
 * override a few fields of them. The start day is 2027-01-01 except where a case gives another.
 */
import { expect, test } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import type { EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import type { Contrato } from '@/faturamento/tipos'
import { avisoDosOutrosContratos, avisosDosQuePassaram, oQueOClienteJaTem } from './oQueOClienteJaTem'

const ANTIGO: Contrato = {
  id: 'antigo',
  numero: 'CT-0039',
  clienteId: 'cli',
  status: 'Ativo',
  valorMensalCentavos: 4_036_842,
  vigenciaInicio: '2026-01-01',
}
const SITIO = { id: 'sitio', nome: 'Sítio Recanto do Vale', clienteId: 'cli', contratoId: 'antigo' } as Posto
const fim = (tipo: EncerramentoDeContrato['tipo'], dataEfeito: string): EncerramentoDeContrato => ({
  contratoId: 'antigo',
  tipo,
  dataEfeito,
  quando: '2026-12-01T12:00:00Z',
})

// The two flags are not opposites: a contract that starts on 2027-03-01 is not charged on
// 2027-01-01, but it has not ended either, so it still holds the post. The end day is inclusive,
// so a contract ending on 2027-01-01 is still charged that day.
test.each<[string, Partial<Contrato>, EncerramentoDeContrato[], object]>([
  ['sem fim', {}, [], { cobra: true, continua: false }],
  ['que acaba na véspera', { vigenciaFim: '2026-12-31' }, [], { cobra: false, continua: true }],
  ['que acaba nesse dia', { vigenciaFim: '2027-01-01' }, [], { cobra: true, continua: false }],
  ['marcado como encerrado', { status: 'Encerrado' }, [], { cobra: false, continua: true }],
  ['com o fim avisado para a véspera', {}, [fim('notificado', '2026-12-31')], { cobra: false, continua: true }],
  ['com o fim confirmado para depois', {}, [fim('concluido', '2027-01-31')], { cobra: true, continua: false }],
  ['que só começa depois', { vigenciaInicio: '2027-03-01' }, [], { cobra: false, continua: false }],
])('ao lado de um contrato %s', (_, mudanca, encerramentos, esperado) => {
  const contratos = [{ ...ANTIGO, ...mudanca }]
  // The inactive twin comes first and has the same contract, so SITIO comes back only if the
  // closed one is dropped before the choice.
  const postos = [{ ...SITIO, id: 'fechado', status: 'Inativo' }, SITIO]
  const lido = oQueOClienteJaTem({ contratos, encerramentos, postos }, '2027-01-01', 'sitio recanto do vale ')
  expect(lido.posto).toBe(SITIO)
  expect({ cobra: lido.emVigor.length > 0, continua: lido.continuaNele }).toEqual(esperado)
})

test.each([
  ['sem intervalo', '2027-01-01', true],
  ['depois de uns dias sem serviço', '2027-01-05', false],
])(
  'o posto que só fechou com o contrato de antes, e se retoma %s, ainda se continua, ou não',
  (_, inicio, continua) => {
    // Active until 2026-12-31, the day its contract ended: a start on 2027-01-01 leaves no gap,
    // one on 2027-01-05 does.
    const fechado = {
      ...SITIO,
      status: 'Inativo',
      anteriores: [{ campo: 'status', ate: '2026-12-31', valor: 'Ativo' }],
    }
    const oQueHa = { contratos: [ANTIGO], encerramentos: [fim('concluido', '2026-12-31')], postos: [fechado] }
    expect(oQueOClienteJaTem(oQueHa, inicio, SITIO.nome).continuaNele).toBe(continua)
  },
)

test('o aviso diz que contratos se cobram ao mesmo tempo', () => {
  // Turns no-break spaces into plain ones too, so the expected text can be typed normally.
  const aviso = (...contratos: Contrato[]) => avisoDosOutrosContratos(contratos, '2027-01-01').replace(/\s/g, ' ')
  expect(aviso()).toBe('')
  expect(aviso(ANTIGO)).toBe(
    'Este cliente já tem o CT-0039, de R$ 40.368,42 por mês: os dois serão cobrados. Se este o substitui, encerre aquele.',
  )
  // Three are named and the other 5 - 3 = 2 are counted; a zero value leaves the price out.
  expect(aviso(...Array(5).fill({ ...ANTIGO, valorMensalCentavos: 0 }))).toBe(
    'Este cliente já tem o CT-0039, o CT-0039, o CT-0039 e mais 2: todos serão cobrados, com este. Se este substitui algum, encerre-o.',
  )
})

test('o contrato que era deste cliente, e passou a outro, ainda se cobra: a proposta de antes cobrá-lo-ia duas vezes', () => {
  const passou = {
    ...ANTIGO,
    clienteId: 'aurora',
    anteriores: [{ campo: 'clienteId', ate: '2026-12-31', valor: 'cli' }],
  }
  // The second ended before the start and the third still belongs to cli, so one warning remains.
  const contratos = [passou, { ...passou, id: 'acabou', vigenciaFim: '2026-11-30' }, { ...ANTIGO, id: 'dele' }]
  const clientes = [{ id: 'aurora', nome: 'Aurora' }]
  expect(avisosDosQuePassaram('cli', { contratos, encerramentos: [] }, clientes, '2027-01-01')).toEqual([
    'O CT-0039, que era deste cliente, passou a Aurora: se o serviço é o mesmo, será cobrado dos dois.',
  ])
})
