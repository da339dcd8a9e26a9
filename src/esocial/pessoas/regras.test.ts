/*
 * Tests the rules behind a person's situation, dismissal, reintegration, transfer and cancelled
 * hiring. Most cases build a short list of events and look at the plan, phrase or refusal that
 * comes back, without a server or a screen. The shared events tell one story under matrícula 1001:
 * admission on 02/03/2026, exit on 10/06/2026 and return on 01/07/2026. Many cases check only a
 * fragment of the text, so wording may change around it.
 */
import { expect, test } from 'vitest'
import { TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'
import { fichaPronta } from '../admissao/paraTestes'
import { empresaPronta } from '../empregador/paraTestes'
import { atestadosParaOEsocial } from './cartao/atestadosParaOEsocial'
import { linhaDoTempoDaPessoa } from './cartao/linhaDoTempoDaPessoa'
import { pendenciasDaPessoa } from './cartao/pendenciasDaPessoa'
import { planoDaDataDeAdmissao, planoDoCancelamentoDaContratacao } from './contratacao/planos'
import { vesperaDaSaida } from './desligamento/desligamento'
import { planoDoCancelamentoDoDesligamento } from './desligamento/planoDoCancelamento'
import { conferirReintegracao } from './desligamento/reintegracao'
import { situacaoDaFichaNoEsocial } from './ficha/situacaoDaFichaNoEsocial'
import { afastamentosQuePassam } from './transferencia/afastamentosQuePassam'
import { examinarTransferencia, resumoDaTransferencia } from './transferencia/conferirTransferencia'
import type { TransferenciaEntreEmpresas } from './transferencia/transferencia'
import type { EntradaDaPessoa, EventoDaPessoa } from './vinculo'

/**
 * The id defaults to the code, so two events of the same code in one list need their own ids
 * through `resto`. That argument is spread last and replaces whole fields: giving `referencia`
 * drops the default matrícula.
 */
const evento = (
  codigo: string,
  entrada: EntradaDaPessoa = {},
  resto: Partial<EventoDaPessoa> = {},
): EventoDaPessoa => ({
  id: codigo,
  codigo,
  situacao: 'aceito',
  ambiente: 'falso',
  referencia: { matricula: '1001' },
  entrada,
  ...resto,
})
const admissao = evento('S-2200', { contrato: { dtAdm: '2026-03-02' } })
const saida = evento('S-2299', { dtDeslig: '2026-06-10' })
const volta = evento('S-2298', { dtEfetRetorno: '2026-07-01' })
/**
 * Changes id and matrícula together, which turns an event into one of another contract.
 */
const outraMatricula = { id: 'nova', referencia: { matricula: '2002' } }
/**
 * Points at the shared admission, whose id is 'S-2200' because evento uses the code as id.
 */
const exclusao = (situacao: EventoDaPessoa['situacao']) =>
  evento('S-3000', {}, { situacao, referencia: { eventoExcluidoId: 'S-2200' } })

// Columns are the case name, the events, the expected modo and a piece of the phrase. An exclusion
// in the queue leaves the record in 'ver', while a rejected one gives 'alteracao' back. In the
// last row the admission belongs to 'restrita' and is looked up in 'falso', so it counts as no
// admission.
test.each([
  ['sem evento', [], 'admissao', 'ainda não foi admitida'],
  ['desligada, com a ficha aberta', [admissao, saida], 'admissao', 'READMISSÃO'],
  ['reintegrada', [admissao, saida, volta], 'alteracao', 'admissão em 02/03/2026'],
  ['readmitida', [admissao, saida, evento('S-2200', {}, outraMatricula)], 'alteracao', 'Admitida no eSocial.'],
  [
    'com a readmissão em rascunho',
    [admissao, saida, evento('S-2200', {}, { situacao: 'rascunho' })],
    'ver',
    'RASCUNHO',
  ],
  ['com a exclusão a caminho', [admissao, exclusao('na_fila')], 'ver', 'CANCELAMENTO'],
  ['com a exclusão recusada', [admissao, exclusao('rejeitado')], 'alteracao', 'RECUSADA'],
  ['admitida noutro ambiente', [{ ...admissao, ambiente: 'restrita' as const }], 'admissao', 'neste ambiente'],
])('a situação de quem está %s', (_, eventos, modo, trecho) =>
  expect(situacaoDaFichaNoEsocial({ ambiente: 'falso', eventos })).toEqual({
    modo,
    frase: expect.stringContaining(trecho),
  }),
)

test('quem já tem o último dia marcado ainda se admite; quem saiu, não', () => {
  const porAdmitir = (desligamentoEm: string) =>
    pendenciasDaPessoa({ ficha: fichaPronta({ desligamentoEm }), ambiente: 'falso', eventos: [] }, false)
  // The year 2099 keeps this exit in the future whenever the test runs; the date in the next check
  // stands for someone who has already left.
  expect(porAdmitir('2099-12-31')).toMatchObject([{ id: 'assistente', urgente: true }])
  expect(porAdmitir('2026-04-01')).toEqual([])
})

// The comparison includes order, which follows TIPOS_DE_DESLIGAMENTO. Reordering that list, or
// adding a type for which vesperaDaSaida returns a date, means updating the expected one.
test('só nestas saídas o governo quer antes de volta quem está afastado', () =>
  expect(
    TIPOS_DE_DESLIGAMENTO.filter(motivoDesligamento =>
      vesperaDaSaida({ desligamentoEm: '2026-10-17', motivoDesligamento }),
    ),
  ).toEqual([
    'sem-justa-causa',
    'acordo',
    'termino-experiencia',
    'culpa-reciproca',
    'experiencia-antecipada-empregador',
    'experiencia-antecipada-empregado',
  ]))

/**
 * Fixes ambiente and convivencia so that the cases below differ only in their events.
 */
const plano = (...eventos: EventoDaPessoa[]) =>
  planoDoCancelamentoDoDesligamento({ ambiente: 'falso', convivencia: false, eventos })

test('cancela-se o desligamento mais novo, ainda que o antigo tenha sido retificado e pago', () => {
  const novo = evento('S-2299', { dtDeslig: '2026-11-05' }, outraMatricula)
  // Pays 2026-06, the month of the old exit. If the plan picked that exit, this payment would
  // appear among the travas; the exit of 05/11/2026 has nothing against it.
  const pagoOAntigo = evento('S-1210', { pagamentos: [{ tpPgto: '2', perRef: '2026-06' }] })
  expect(plano({ ...saida, versao: 3 }, pagoOAntigo, novo)).toMatchObject({
    desligamento: { id: 'nova' },
    travas: [],
    fichaVolta: false,
  })
})

// Each row names the first trava expected. The S-1210 here has no perRef, so the month 06/2026 in
// the message comes from the event's competencia; in the last row an event merely sent, with no
// answer yet, is enough to block.
test.each([
  ['REINTEGRADA', [saida, volta]],
  ['ainda NÃO foi aceito', [{ ...saida, situacao: 'rascunho' as const }]],
  ['S-1210 de 06/2026', [saida, evento('S-1210', { pagamentos: [{ tpPgto: '2' }] }, { competencia: '2026-06' })]],
  ['1 evento(s) desta pessoa', [saida, evento('S-1200', {}, { situacao: 'enviado' })]],
])('o cancelamento do desligamento trava: %s', (trecho, eventos) =>
  expect(plano(...eventos).travas[0]).toContain(trecho),
)

// The two process numbers differ only in the check digits, 78 against 79, so that row tests the
// CNJ verification. A return on 10/06/2026, the very day of the exit, is refused because it must
// be later, and an effect on 02/07/2026 fails by one day against the return on 01/07/2026.
test.each([
  [{}, null],
  [{ tpReint: '1', nrProcJud: '0000001-78.2020.8.26.0100' }, null],
  [{ tpReint: '1', nrProcJud: '0000001-79.2020.8.26.0100' }, 'CNJ'],
  [{ tpReint: '4' }, 'administração pública'],
  [{ tpReint: '2', nrLeiAnistia: '8.878/94' }, 'informe a lei'],
  [{ dtEfetRetorno: '2026-06-10' }, 'O retorno tem de ser DEPOIS'],
  [{ dtEfetRetorno: '2026-08-01' }, 'mais de 30 dias'],
  [{ dtEfeito: '2026-07-02' }, 'depois do retorno'],
])('reintegração com %o', (mudanca, trecho) => {
  // A valid reintegration to which each row applies its change; the empty row confirms that the
  // base passes by itself.
  const dados = { tipo: 'reintegracao', tpReint: '9', dtEfetRetorno: '2026-07-01', dtEfeito: '2026-07-01', ...mudanca }
  // A null `trecho` stays null through the &&, so those rows demand that no refusal comes back.
  expect(conferirReintegracao(dados, '2026-06-10', '2026-07-01')).toEqual(trecho && expect.stringContaining(trecho))
})

/**
 * Its CNPJ root differs from the 11.222.333 used in the rows below, which makes it another
 * employer and not a branch.
 */
const sul = empresaPronta({}, { id: 'sul', nome: 'Sul', cnpj: '11.444.777/0001-61' })
const outubro = { empresaId: 'norte', competencia: '2026-10', linhas: [{ funcionarioId: 'ana' }] }
const ferias = { inicio: '2026-10-10', fim: '2026-10-16' }
/**
 * A past move inside the same employer. The last day there is 19/10/2026, so the person arrived on
 * 20/10/2026, after the 15/10/2026 on which the base case wants to leave.
 */
const daMatriz = {
  transferenciaId: 't',
  empresaId: 'matriz',
  ate: '2026-09',
  ultimoDia: '2026-10-19',
  mesmoEmpregador: true,
}

// Each row changes one or two fields of a transfer whose last day at the origin is 15/10/2026.
// Holidays from 10/10 to 16/10 run past that day and block it, unless cancelled or moving to a
// branch. With October closed, leaving on 31/10 is accepted because the whole month stays with the
// origin, but leaving on 15/10 cuts into it and leaving on 31/08 would require reopening it.
test.each([
  [{}, null],
  [{ empresaDestino: { ...sul, cnpj: '11.222.333/0001-81' } }, 'cadastrada duas vezes'],
  [{ empresaDestino: { ...sul, ativo: false } }, 'foi desativada'],
  // Entre a matriz e a filial não há admissão que tivesse de levar o afastamento.
  [{ empresaDestino: { ...sul, cnpj: '11.222.333/0002-62' }, ferias: [ferias] }, null],
  [{ ficha: fichaPronta({ desligamentoEm: '2026-12-01' }) }, 'saída marcada'],
  // Da matriz à filial o governo não tem transferência nenhuma, e a segunda passagem não pode ser antes da primeira.
  [{ ficha: fichaPronta({ empresasAnteriores: [daMatriz] }) }, 'chegou a esta empresa em 20/10/2026'],
  [{ ultimoDiaNaOrigem: '2026-11-05' }, 'a partir de 26/10/2026'],
  [{ ferias: [ferias] }, 'de férias (10/10/2026 a 16/10/2026)'],
  [{ ferias: [{ ...ferias, status: 'Cancelada' as const }] }, null],
  [{ afastamentos: [evento('S-2230', { inicio: { dtIniAfast: '2026-09-01' } })] }, 'sem término informado'],
  [{ fechadas: [outubro] }, 'já foi FECHADA'],
  [{ fechadas: [outubro], ultimoDiaNaOrigem: '2026-10-31' }, null],
  [{ fechadas: [outubro], ultimoDiaNaOrigem: '2026-08-31' }, 'Reabra a folha de outubro'],
])('transferência %#', (mudanca, trecho) => {
  // The row is spread last, so it replaces the whole field of the base: a changed `ficha` or
  // `empresaDestino` is not merged with the default one.
  const { recusa } = examinarTransferencia({
    ficha: fichaPronta(),
    empresaOrigem: empresaPronta(),
    empresaDestino: sul,
    ultimoDiaNaOrigem: '2026-10-15',
    hoje: '2026-10-25',
    ferias: [],
    afastamentos: [],
    fechadas: [],
    ...mudanca,
  })
  expect(recusa).toEqual(trecho && expect.stringContaining(trecho))
})

// The transfer takes effect on 16/10/2026. A leave passes over only if it began before that day
// and had not ended by the day before: an end on 15/10 or a start on 16/10 leaves it out, and a
// leave with no end date passes.
test.each([
  [
    'que passa da transferência',
    { inicio: '2026-10-01', fim: '2026-11-10' },
    'com afastamento de 01/10/2026 a 10/11/2026',
  ],
  ['ainda sem volta', { inicio: '2026-10-01' }, 'com afastamento desde 01/10/2026'],
  ['que acabou antes dela', { inicio: '2026-09-01', fim: '2026-10-15' }, undefined],
  ['que começou no destino', { inicio: '2026-10-16', fim: '2026-11-10' }, undefined],
])('o afastamento %s', (_, periodo, oQueHouve) => {
  const transferencia = { id: 't', dtTransf: '2026-10-16', empresaOrigemId: 'norte' } as TransferenciaEntreEmpresas
  const registros = {
    ficha: fichaPronta(),
    daPessoa: [],
    inss: [{ id: 'z', motivo: 'inss-doenca', ...periodo } as const],
  }
  const passam = afastamentosQuePassam(transferencia, registros, '2026-12-01')
  expect(passam[0]?.oQueHouve).toBe(oQueHouve)
  // Records the keys of the leaves just found as already informed. The second call must then be
  // empty, which shows that a leave is not asked for twice and that its key is stable between
  // calls.
  const informada = { ...transferencia, afastamentosInformados: passam.map(({ chave }) => chave) }
  expect(afastamentosQuePassam(informada, registros, '2026-12-01')).toEqual([])
})

test('em ambientes diferentes, o resumo avisa que a admissão não espera', () => {
  const quem = { nome: 'Ana', ultimoDiaNaOrigem: '2026-10-31', nomeOrigem: 'Norte', nomeDestino: 'Sul' }
  // Origin in 'producao' and destination in 'falso': the summary must warn about the different
  // ambientes and must not promise that the admission waits.
  const resumo = resumoDaTransferencia({ ...quem, ambienteOrigem: 'producao', ambienteDestino: 'falso' }).join(' ')
  expect([resumo.includes('ESPERA'), resumo.includes('ambientes diferentes')]).toEqual([false, true])
})

test.each([true, false])(
  'o sindicato digitado na ficha não muda com o lugar, e o resumo avisa: mesmo CNPJ %s',
  mesmoEmpregador => {
    const quem = {
      nome: 'Ana',
      ultimoDiaNaOrigem: '2026-10-31',
      nomeOrigem: 'Norte',
      nomeDestino: 'Sul',
      mesmoEmpregador,
    }
    // Only the union's CNPJ varies between the two calls. The notice is due when one was typed on
    // the record and absent when the field is empty, whether or not the employer is the same.
    const resumo = (cnpjDoSindicato: string) =>
      resumoDaTransferencia({ ...quem, cnpjDoSindicato, ambienteOrigem: 'falso', ambienteDestino: 'falso' }).join(' ')
    const aviso = 'O sindicato da ficha continua o de antes: confira se é o do novo lugar.'
    expect([resumo('11222333000181'), resumo('')].map(texto => texto.includes(aviso))).toEqual([true, false])
  },
)

// The admission moves to 06/04/2026, so March falls outside the contract while April remains
// partly inside it.
test('a folha que a nova data contradiz sai antes, o pagamento primeiro, e só com o mês aberto', () => {
  const doMes = (codigo: string, competencia: string, entrada = {}) =>
    evento(codigo, entrada, { id: `${codigo} ${competencia}`, competencia })
  // The payment belongs to competencia 2026-04 but pays perRef 2026-03, so it contradicts the new
  // date although its own month does not.
  const pago = doMes('S-1210', '2026-04', { pagamentos: [{ perRef: '2026-03' }] })
  const eventos = [admissao, doMes('S-1200', '2026-03'), doMes('S-1200', '2026-04'), pago]
  const pessoa = {
    ficha: fichaPronta({ admissao: '2026-04-06' }),
    ambiente: 'falso' as const,
    convivencia: false,
    eventos,
  }
  const { excluir, travas } = planoDaDataDeAdmissao({ ...pessoa, fechamentos: [] })
  // Order matters here: the S-1210 comes out before the March S-1200 it pays, and the April S-1200
  // stays. With an S-1299 for March, as in the next check, the plan gains a trava naming that
  // month.
  expect([excluir.map(({ id }) => id), travas]).toEqual([['S-1210 2026-04', 'S-1200 2026-03'], []])
  expect(planoDaDataDeAdmissao({ ...pessoa, fechamentos: [doMes('S-1299', '2026-03')] }).travas[0]).toContain('03/2026')
})

test('cancelar uma readmissão não toca no vínculo anterior', () => {
  // The empty `referencia` removes the matrícula, so nothing but the month can tell which contract
  // a payment belongs to.
  const pagamento = (competencia: string) => evento('S-1210', {}, { id: competencia, competencia, referencia: {} })
  const nova = evento('S-2200', {}, outraMatricula)
  const ficha = fichaPronta({ matricula: '2002', admissao: '2026-07-13' })
  const pessoa = { ficha, convivencia: false, fechamentos: [], ambiente: 'falso' } as const
  const excluidos = (...eventos: EventoDaPessoa[]) =>
    planoDoCancelamentoDaContratacao({
      ...pessoa,
      eventos: [admissao, saida, pagamento('2026-05'), ...eventos],
    }).excluir.map(({ id }) => id)
  // With the new admission of 13/07/2026, the payment of August goes out before the admission
  // itself and the one of May stays. Without it, the list is empty: the admission under matrícula
  // 1001 is not this record's and must survive.
  expect([excluidos(pagamento('2026-08'), nova), excluidos()]).toEqual([['2026-08', 'nova'], []])
})

test('o afastamento marcado para daqui a semanas não segura o cancelamento da contratação: descarta-se com ela', () => {
  // Although 'na_fila', its next attempt is in 2099, so it is not about to leave. That is why it
  // appears in `descartar` and adds no trava.
  const marcado = evento('S-2230', {}, { situacao: 'na_fila', proximaTentativaEm: '2099-01-01T03:00:00.000Z' })
  const pessoa = { ficha: fichaPronta({ matricula: '1001' }), convivencia: false, fechamentos: [] }
  const plano = planoDoCancelamentoDaContratacao({ ...pessoa, ambiente: 'falso', eventos: [admissao, marcado] })
  expect([plano.travas, plano.descartar]).toEqual([[], [marcado]])
})

test('a linha do tempo segue o dia do fato, sem a folha', () => {
  const dia = { dtAlteracao: '2026-05-01' }
  // Given out of order on purpose. S-2206 and S-2205 share the day 01/05/2026, and the expected
  // list puts the personal data first although it was given second; the S-1200 disappears.
  const eventos = [saida, evento('S-2206', dia), evento('S-1200'), evento('S-2205', dia), admissao]
  expect(linhaDoTempoDaPessoa(eventos, 'falso').map(({ titulo }) => titulo)).toEqual([
    'Admissão em 02/03/2026',
    'Dados pessoais (alteração de 01/05/2026)',
    'Contrato (salário, cargo ou jornada) — alteração de 01/05/2026',
    'Desligamento em 10/06/2026',
  ])
})

test('dos atestados curtos, só o do acidente vai ao governo', () => {
  // Both records are single days in separate groups and differ in motivo, so the length of the
  // leave cannot explain why only group 'b' is returned.
  const dia = (grupoId: string, data: string, motivo: string) => ({
    id: data,
    funcionarioId: 'ana',
    grupoId,
    data,
    motivo,
  })
  const daPessoa = [dia('a', '2026-05-04', 'atestado'), dia('b', '2026-06-01', 'acidente-trabalho')] as never
  expect(atestadosParaOEsocial({ ficha: fichaPronta(), empresaId: 'norte', daPessoa, inss: [] })).toMatchObject([
    { grupoId: 'b', de: '2026-06-01', porque: expect.stringContaining('qualquer duração') },
  ])
})
