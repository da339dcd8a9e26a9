/*
 * Checks the charging rules without a browser: which step of the schedule is due, how long runs
 * behave after agreements and promises, which channel is used, and what the receivables list
 * exports and prints. The small builders below start from one overdue invoice and one client, and
 * each case changes only what it is about. The long runs simulate the routine day by day, feeding
 * each recorded sending back into the next plan.
 */
import { expect, it } from 'vitest'
import type { Cliente } from '@/cadastro/tipos'
import { diaDaSemana, somarDias } from '@/data/calendario/dias'
import type { EtapaDaRegua } from '@/folha/parametros/cobrancaAutomatica'
import type { Fatura } from '../tipos'
import { canaisDaEtapa } from './canaisDaEtapa'
import { linhaCsvDeContaAReceber, notaFiscalExterna } from './contasAReceber'
import { descreverFiltros, type FiltrosDoReceber, SO_AS_ABERTAS } from './lista/filtrarContasAReceber'
import { comAsDosGrupos, type Promessas } from './pausaDaCobranca'
import { type PedidoDoPlano, planoDaRegua, registrarEnvioDaRegua } from './planoDaRegua'
import { alternarCanal, reguaParaGravar } from './regua'

const etapa = (dias: number, tom: EtapaDaRegua['tom'], ativo = true): EtapaDaRegua => ({
  dias,
  tom,
  ativo,
  canais: ['email'],
})
/**
 * Three days overdue on 2026-11-13, the day most cases use. The amount is in cents: R$ 1.234,50.
 */
const FATURA: Fatura = {
  id: 'f1',
  numero: '7',
  status: 'Emitida',
  clienteId: 'k1',
  valorCentavos: 123_450,
  dataVencimento: '2026-11-10',
}
const cliente = (resto: Partial<Cliente> = {}) => ({
  clientes: [{ id: 'k1', nome: 'Sol', email: 'a@sol.example', ...resto } as Cliente],
})
const fatura = (resto: Partial<Fatura>) => ({ faturas: [{ ...FATURA, ...resto }] })
/**
 * Marks steps as already sent. A sending is recorded by the days of its step, as text.
 */
const feitas = (...dias: number[]) => fatura({ cobrancas: dias.map(dia => ({ etapa: String(dia), em: '' })) })
/**
 * The steps are out of order on purpose, so the plan has to sort them itself. `resto` comes last
 * and replaces any default, including the client and the invoices.
 */
const planejar = (resto: Partial<PedidoDoPlano>) =>
  planoDaRegua({
    etapas: [etapa(3, 'atraso'), etapa(-3, 'lembrete'), etapa(0, 'vencimento')],
    faturas: [FATURA],
    hoje: '2026-11-13',
    ...cliente(),
    ...resto,
  })
/**
 * Without `resolvidaEm` the dispute is still open, which holds the charging back.
 */
const contestacao = { em: '', por: '', motivo: '', valorCentavos: null }

// The last column lists the skipped steps followed by the one sent. With nothing sent and three
// days overdue, `[-3, 0, 3]` means that only step 3 goes out and the two earlier ones are passed
// over. An empty list means no letter at all.
it.each<[string, Partial<PedidoDoPlano>, number[]]>([
  ['a última etapa, pulando as de antes', {}, [-3, 0, 3]],
  ['nada do que já foi', feitas(-3, 0, 3), []],
  ['o lembrete antes do vencimento', { hoje: '2026-11-09' }, [-3]],
  [
    'nenhum lembrete no vencimento',
    { hoje: '2026-11-10', etapas: [etapa(-3, 'lembrete'), etapa(0, 'vencimento', false)] },
    [],
  ],
  [
    'pela régua do cliente',
    {
      ...cliente({ cobranca: { reguaPerfilId: 'r' } }),
      perfis: [{ id: 'r', nome: 'R', etapas: [etapa(1, 'urgente')] }],
    },
    [1],
  ],
  ['pela padrão, se a dele sumiu', { ...cliente({ cobranca: { reguaPerfilId: 'r' } }), etapas: [] }, [-3, 0, 3]],
  ['nada a quem não se cobra', cliente({ semCobrancaAutomatica: true }), []],
  ['nada da pausada', { pausadas: new Set(['f1']) }, []],
  ['nada da contestada', fatura({ contestacao }), []],
  [
    'de novo, resolvida a contestação',
    fatura({ contestacao: { ...contestacao, resolvidaEm: '2026-11-12' } }),
    [-3, 0, 3],
  ],
  ['nada da agrupada', fatura({ agrupamento: { id: 'g', numero: '', pagadorClienteId: 'k1' } }), []],
  ['nada da prevista', fatura({ status: 'Prevista' }), []],
  ['nada sem vencimento', fatura({ dataVencimento: undefined }), []],
])('a régua manda %s', (_, resto, dias) =>
  expect(planejar(resto).enviar.flatMap(envio => [...envio.pular, envio.etapa].map(uma => uma.dias))).toEqual(dias),
)

/** De segunda a sábado, como a rotina: o que sai, e com quantos dias de atraso. */
function cobrarDiaADia(faturas: Fatura[], de: string, ate: string, promessas?: Promessas) {
  // Each entry joins the day and the days overdue, such as '2027-01-14 126'.
  const cartas: string[] = []
  for (let hoje = de; hoje <= ate; hoje = somarDias(hoje, 1)) {
    // `diaDaSemana` gives 0 for Sunday, so the routine rests that day and a step falling on it
    // waits for Monday.
    if (!diaDaSemana(hoje)) continue
    // A promise holds the charging through its own day; the invoice is free again from the day
    // after.
    const pausadas = new Set([...(promessas ?? [])].flatMap(([id, dia]) => (dia >= hoje ? [id] : [])))
    for (const envio of planoDaRegua({ ...cliente(), faturas, hoje, pausadas, promessas }).enviar) {
      const i = faturas.findIndex(({ id }) => id === envio.faturaId)
      // Replaces the item in the array received, so the caller's array keeps the history. The
      // tests below rely on this when they run a second period over the same invoices.
      faturas[i] = { ...faturas[i]!, ...registrarEnvioDaRegua(faturas[i]!, envio, `${hoje}T11:05:00.000Z`) }
      cartas.push(`${hoje} ${envio.diasDeAtraso}`)
    }
  }
  return cartas
}
/**
 * One entry of the correction history. The dates inside `mudancas` are written day first, unlike
 * the ISO `dataVencimento`.
 */
const vencimentoMudado = (de: string, para: string, dia = '2026-12-15') => ({
  em: `${dia}T15:00:00.000Z`,
  por: 'Ana',
  motivo: 'Acordo',
  mudancas: [{ campo: 'Vencimento', de, para }],
})

it('depois do acordo, cada parcela que não se paga ouve a régua inteira, pelo vencimento novo', () => {
  const vencimentos = ['2026-09-10', '2026-10-10', '2026-11-10']
  const faturas = vencimentos.map((dataVencimento, i) => ({ ...FATURA, id: `f${i}`, dataVencimento }))
  // Three invoices with five letters each. After this run they all carry a full history of
  // sendings.
  expect(cobrarDiaADia(faturas, '2026-09-01', '2026-12-14')).toHaveLength(15)
  const acordo = [
    ['2027-01-11', '10/09/2026', '11/01/2027'],
    ['2027-02-10', '10/10/2026', '10/02/2027'],
    ['2027-03-10', '10/11/2026', '10/03/2027'],
  ] as const
  // The history from the first run goes along in the spread. Only the new due date and its
  // correction tell the plan to start over.
  const acertadas = acordo.map(([dataVencimento, de, para], i) => ({
    ...faturas[i]!,
    dataVencimento,
    correcoes: [vencimentoMudado(de, para)],
  }))
  const cartas = cobrarDiaADia(acertadas, '2026-12-15', '2027-06-30')
  // Again fifteen. The first leaves three days before 2027-01-11 and therefore shows 0 days
  // overdue; the last leaves 20 days after 2027-03-10.
  expect([cartas.length, cartas[0], cartas.at(-1)]).toEqual([15, '2027-01-08 0', '2027-03-30 20'])
})

it('mudado por engano e posto como estava, o vencimento não faz repetir o que já se cobrou', () => {
  const faturas = [{ ...FATURA, dataVencimento: '2026-09-10' }]
  cobrarDiaADia(faturas, '2026-09-01', '2026-12-14')
  // The date goes to October and comes back the next day, ending where it began. The sendings made
  // under that date count again, so nothing is left to send.
  const correcoes = [
    vencimentoMudado('10/09/2026', '10/10/2026'),
    vencimentoMudado('10/10/2026', '10/09/2026', '2026-12-16'),
  ]
  expect(cobrarDiaADia([{ ...faturas[0]!, correcoes }], '2026-12-17', '2027-03-01')).toEqual([])
})

// In the second case the group holds promises for 2026-12-20 and 2027-01-11, and the later one
// counts. The group then goes through the plan as if it were an invoice with id 'g'.
it.each<[string, string, Promessas]>([
  ['a fatura', 'f1', new Map([['f1', '2027-01-11']])],
  [
    'o grupo, pela promessa mais tardia das faturas dele',
    'g',
    comAsDosGrupos(new Map(Object.entries({ a: '2026-12-20', b: '2027-01-11' })), [{ id: 'g', faturaIds: ['a', 'b'] }]),
  ],
])('quebrada a promessa, %s volta a ser cobrada a partir dela, com o atraso verdadeiro', (_, id, promessas) => {
  const faturas = [{ ...FATURA, id, dataVencimento: '2026-09-10' }]
  cobrarDiaADia(faturas, '2026-09-01', '2026-12-14')
  // The steps count from the promise, 2027-01-11: 3 days later, 10 days later, and 20 days later,
  // which is a Sunday and moves to 2027-02-01. The days overdue still count from the real due
  // date, so the first shows 126.
  expect(cobrarDiaADia(faturas, '2026-12-15', '2027-04-30', promessas)).toEqual([
    '2027-01-14 126',
    '2027-01-21 133',
    '2027-02-01 144',
  ])
})

it('cai para o e-mail, e conta quem fica sem canal nenhum', () => {
  const etapas: EtapaDaRegua[] = [{ ...etapa(3, 'atraso'), canais: ['whatsapp'] }]
  // With no WhatsApp context given, the environment counts as not connected and the letter goes by
  // e-mail with a warning.
  expect(planejar({ etapas })).toMatchObject({
    enviar: [{ canais: ['email'], destinatario: 'a@sol.example', diasDeAtraso: 3 }],
    avisos: [expect.stringMatching(/^Sol · fatura 7: a etapa pede WhatsApp, mas/)],
  })
  // Now connected, but the client has neither phone nor e-mail: nothing is sent and each lack is
  // counted once.
  expect(planejar({ etapas, ...cliente({ email: '' }), whatsapp: { conectado: true } })).toMatchObject({
    enviar: [],
    semEmail: 1,
    semWhatsapp: 1,
  })
})

// Against 12:00 on the 13th, the first message is 23 hours old and the window is open. The other
// two are 25 hours old, so a template is needed, or else e-mail.
it.each([
  ['2026-11-12T13:00:00Z', '', 'livre'],
  ['2026-11-12T11:00:00Z', 'cobranca', 'template'],
  ['2026-11-12T11:00:00Z', '', undefined],
])('com a última fala em %s e o modelo "%s", o modo é %s', (fala, template, modo) => {
  // The conversation key has one 9 fewer than the phone number with the country code in front.
  const ambiente = {
    conectado: true,
    template,
    agoraMs: Date.parse('2026-11-13T12:00:00Z'),
    ultimaFalaPorChave: { '555599990000': fala },
  }
  const meios = canaisDaEtapa({ etapa: { canais: ['whatsapp'] }, email: 'a@b', telefone: '(55) 99999-0000', ambiente })
  expect([meios.whatsappModo, meios.canais]).toEqual([modo, [modo ? 'whatsapp' : 'email']])
})

// The blank name drops its schedule, while the other is stored trimmed. Switching off the only
// channel of a step leaves it as it was.
it('não guarda régua sem nome nem etapa sem canal', () => {
  const perfis = [' ', ' Órgãos '].map(nome => ({ id: nome, nome, etapas: [] }))
  expect(
    reguaParaGravar({ ativo: true, etapas: [], perfis, whatsappModelo: { nome: '', idioma: 'pt_BR' } }).perfis,
  ).toMatchObject([{ nome: 'Órgãos' }])
  expect(alternarCanal(etapa(0, 'vencimento'), 'email').canais).toEqual(['email'])
})

// A blank number clears series and day as well, even when they were filled in.
it('a nota de fora pede o dia, e sem número se apaga inteira', () => {
  expect(notaFiscalExterna({ numero: '12', serie: '', dia: '' })).toHaveProperty('recusa')
  expect(notaFiscalExterna({ numero: ' ', serie: 'A', dia: '2026-11-01' })).toEqual({
    patch: { numeroNotaFiscal: '', serieNotaFiscal: '', dataNotaFiscal: '' },
  })
})

// No thousands separator in the amount, and an empty cell when nothing was received. The invoice
// is 'Vencida' because the day given is past its due date.
it('exporta os reais com vírgula', () =>
  expect(linhaCsvDeContaAReceber(FATURA, 'Sol', '2026-11-13')).toMatchObject({
    Referencia: 'Avulsa',
    Valor_R$: '1234,50',
    Recebido_R$: '',
    Status: 'Vencida',
  }))

// Each case starts from the open-only filter. A search of spaces adds nothing to the text, and a
// list opened for one invoice shows just that phrase.
it.each<[Partial<FiltrosDoReceber>, string, string]>([
  [{}, '', 'Em aberto'],
  [{ clienteId: 'k1', mes: '2026-11' }, ' ', 'Em aberto · Cliente: Sol · Mês: 11/2026'],
  [{ faixa: 'd1_15' }, 'posto 7', 'Em aberto · Idade: 1–15 dias · Busca: posto 7'],
  [{ situacao: '', faturaId: 'f1' }, '', 'Só a fatura aberta pelo link'],
])('o papel das contas a receber diz todo o recorte de %j com a busca "%s"', (filtros, busca, texto) =>
  expect(descreverFiltros({ ...SO_AS_ABERTAS, ...filtros }, () => 'Sol', busca).join(' · ')).toBe(texto),
)
