/*
 * Runs a person's whole eSocial life against a test server: records, leaves, holidays and company
 * changes are written to the database, its triggers react, and the assertions read back which
 * events were drafted, corrected, cancelled or excluded. Nearly all of it goes through pessoa,
 * which creates one record and returns helpers bound to its id. A write must finish its triggers
 * before the next step reads, so the helpers wait for them. The environment is shared by the whole
 * run: tests keep apart by using different person ids, while companies and config/dp stay in place
 * from one test to the next.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { ComValeDesde } from '@nuvem/comum/anteriores'
import type { Filtro } from '@nuvem/comum/consulta'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'
import { aceitarEvento } from '../../eventos/servidor/aceite'
import { type MesaDoEsocial, naMesaDoServidor } from '../../eventos/servidor/mesa'
import type { EventoPorGerar } from '../../porGerar'
import { tentarDeNovo } from '../../servidor/tentarDeNovo'
import type { EventoEsocial } from '../../tipos'
import { type ContratoDaEntrada, matriculaNoEsocial } from '../contrato'
import { CARGOS_COM_CBO, fichaPronta } from '../paraTestes'
import { acompanharAlteracao } from './acompanharFicha'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Counts days backwards from today, so a negative number is in the future: ha(5) is five days ago,
 * ha(0) is today and ha(-3) is three days ahead. A larger number is therefore an earlier date.
 */
const ha = (dias: number) => somarDias(hoje(), -dias)

/**
 * Paths are relative to the test organisation. The write merges, which is why tests can send just
 * { fim } or { canceladoEm } to a document that already exists, and must write null or an empty
 * string to clear a field. Without the wait, the next query could run before the triggers had
 * created or cancelled anything.
 */
async function gravar(caminho: string, dados: object) {
  await servidor.banco.mesclar(`${RAIZ}/${caminho}`, dados)
  await servidor.gatilhos.esperar()
}

await gravar('config/dp', { cargos: CARGOS_COM_CBO })
await gravar('empresas/norte', empresaPronta())
await gravar('empresas/sul', empresaPronta({}, { id: 'sul', cnpj: '11.444.777/0001-61' }))
// 'norte' gets an eSocial configuration and 'sul' does not. Tests use 'sul' as the company where
// eSocial is off, so giving it a configuration here would make events appear that they expect to
// be absent.
await gravar('esocial_config/norte', { ambiente: 'falso' })

/**
 * The id doubles as the matrícula, which later tests rely on when they describe an earlier
 * contract or a transfer. By default the admission is 400 days old, too old for the record alone
 * to draft an S-2200; fields passed in ficha override these defaults.
 */
async function pessoa(id: string, ficha: Partial<Funcionario> = {}) {
  await gravar(`funcionarios/${id}`, fichaPronta({ id, matricula: id, admissao: ha(400), ...ficha }))
  const filtros: Filtro[] = [['referencia.funcionarioId', '==', id]]
  // The query narrows by person and the code and situation are filtered afterwards. With no
  // situation given, cancelled and discarded events count too, so a match against a one-item list
  // also proves that no second event was created. The result is not sorted here: a test that
  // expects several different events sorts them itself.
  const eventos = async (codigo: string, situacao?: string) =>
    (await servidor.banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, { filtros })).filter(
      evento => evento.codigo === codigo && (!situacao || evento.situacao === situacao),
    )
  // The company sent is 'norte' whatever company the record is in. That is what makes the call
  // fail for someone from 'sul', and it lets a leave from before a transfer be requested from the
  // company of origin.
  const gerar = (codigo: string, origem?: Record<string, unknown>) =>
    pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>({
      acao: 'gerar',
      empresaId: 'norte',
      codigo,
      referencia: { tipo: 'pessoa', funcionarioId: id },
      origem,
    })
  // Approves whatever drafts of that code exist at the moment of the call, possibly none, and
  // waits for what follows. Where the company's ambiente is 'falso' the event normally ends as
  // 'aceito' without further steps; one that depends on another, or whose day has not come, stays
  // waiting or queued.
  async function enviar(codigo: string) {
    await pedirAoEsocial<typeof import('../../eventos/servidor/aprovar.acao')>({
      acao: 'aprovar',
      eventoIds: (await eventos(codigo, 'rascunho')).map(evento => evento.id),
    })
    await servidor.gatilhos.esperar()
  }
  /** O rascunho vai ao governo, e a resposta só chega quando se pede. */
  async function comOGoverno(codigo: string) {
    // The path is fixed while the event is still a draft, because after the next write a search
    // for 'rascunho' would no longer find it. A draft of that code must exist, and it should be
    // the only one, since the first found is taken.
    const caminho = `esocial_eventos/${(await eventos(codigo, 'rascunho'))[0]?.id}`
    // Writing the situation directly skips approval, so no answer arrives by itself. This opens
    // the gap in which a test changes the record, before calling aceitar or recusar.
    await gravar(caminho, { situacao: 'enviado' })
    return {
      aceitar: () => gravar(caminho, { situacao: 'aceito', recibo: `1.1.${'1'.repeat(19)}` }),
      recusar: () => gravar(caminho, { situacao: 'rejeitado' }),
    }
  }
  // Accepts valeDesde next to the fields, to say from which day a change holds. Nested objects
  // merge as well: sending { esocial: { racaCor } } leaves the rest of esocial in place.
  const mudar = (dados: ComValeDesde<Partial<Funcionario>>) => gravar(`funcionarios/${id}`, dados)
  // admitir asks for the S-2200 explicitly, because a record with the default admission date does
  // not produce one, and then approves it. Most tests need this first, since an S-2206 is refused
  // while the admission is missing.
  return { eventos, gerar, enviar, comOGoverno, mudar, admitir: () => gerar('S-2200').then(() => enviar('S-2200')) }
}

/**
 * A raise is the new salary plus a dated entry that keeps the old one, 212_540, in antes; that
 * entry is how the salary before the raise can still be told. Undoing it takes both halves: the
 * old salary and an empty vigenciasContratuais. The same day with another em stands for the raise
 * being recorded again, as in undo and redo.
 */
const aumento = (salarioCentavos: number, em = 'primeira', aPartirDe = ha(5)): Partial<Funcionario> => ({
  salarioCentavos,
  vigenciasContratuais: [
    { aPartirDe, em, motivo: 'aumento', antes: { salarioCentavos: 212_540 }, muda: { salarioCentavos } },
  ],
})

test('a admissão de quem chega nasce e segue a ficha; a de um veterano, ou com o eSocial desligado, não', async () => {
  // The admission is three days ahead, so creating the record is enough to draft the S-2200. The
  // draft is then expected to follow the record: the new matrícula and house number show up in the
  // same single event, and a change to 'PJ' cancels it.
  const nova = await pessoa('nova', { admissao: ha(-3) })
  await nova.mudar({ matricula: 'outra', numero: '12' })
  expect(await nova.eventos('S-2200')).toMatchObject([
    {
      situacao: 'rascunho',
      entrada: { contrato: { matricula: 'outra' }, trabalhador: { endereco: { numero: '12' } } },
    },
  ])
  await nova.mudar({ vinculo: 'PJ' })
  expect(await nova.eventos('S-2200')).toMatchObject([{ situacao: 'cancelado' }])
  const [veterana, desligada] = [
    await pessoa('veterana'),
    await pessoa('de-fora', { admissao: ha(0), empresaId: 'sul' }),
  ]
  expect([...(await veterana.eventos('S-2200')), ...(await desligada.eventos('S-2200'))]).toEqual([])
  // Two different refusals: the veteran has no admission in eSocial for a contract change to rest
  // on, while the other person belongs to 'sul' and gerar asks on behalf of 'norte'.
  await expect(veterana.gerar('S-2206')).rejects.toThrow('Falta a admissão')
  await expect(desligada.gerar('S-2200')).rejects.toThrow('não é desta empresa')
})

test('a ficha feita meses depois da admissão ainda a informa, se a empresa já enviava por aqui', async () => {
  await gravar('empresas/oeste', empresaPronta({}, { id: 'oeste', cnpj: '11.444.777/0001-61' }))
  await gravar('esocial_config/oeste', { ambiente: 'falso' })
  const daqui = { codigo: 'S-1000', ambiente: 'falso', empresaId: 'oeste', situacao: 'aceito' }
  // The day the S-1000 was accepted is the dividing line. It is 100 days ago, so the admission of
  // 60 days ago came after it and is owed, while the one of 120 days ago came before and is not:
  // hence one draft and none.
  await gravar('esocial_eventos/oeste', { ...daqui, aceitoEm: `${ha(100)}T15:00:00Z` })
  const chegaram = [
    await pessoa('depois', { admissao: ha(60), empresaId: 'oeste' }),
    await pessoa('antes', { admissao: ha(120), empresaId: 'oeste' }),
  ]
  expect((await Promise.all(chegaram.map(um => um.eventos('S-2200', 'rascunho')))).map(um => um.length)).toEqual([1, 0])
})

test('quem já tem o último dia marcado também se admite; a quem saiu, só se o devia antes; a quem já chega saído, não', async () => {
  // Admitted in three days and leaving in eighty: a known last day does not by itself stop the
  // admission from being drafted.
  const cobertura = await pessoa('cobertura', { admissao: ha(-3), desligamentoEm: ha(-80) })
  expect(await cobertura.eventos('S-2200')).toMatchObject([{ situacao: 'rascunho' }])
  // O último dia escrito por engano antes do primeiro corrige-se depois.
  for (const [id, ...ultimosDias] of [
    ['a-sair', ha(-4)],
    ['saida', ha(3)],
    ['com-engano', ha(368), ha(3)],
  ] as const) {
    // Leaving out racaCor keeps the admission from being drafted, so it waits in
    // esocial_por_gerar. It was thus already owed when the last day is written, and has to survive
    // both that write and the routine. In 'com-engano' the first last day, 368 days ago, falls
    // before the admission of 15 days ago, and the correction to 3 days ago must still find the
    // admission pending.
    const { racaCor, ...semRaca } = fichaPronta().esocial!
    const { mudar, eventos } = await pessoa(id, { admissao: ha(15), esocial: semRaca })
    for (const desligamentoEm of ultimosDias) await mudar({ desligamentoEm })
    await servidor.rotinas.rodar('eventosPorGerar', AMBIENTE_DE_TESTE)
    const porGerar = { filtros: [['funcionarioId', '==', id] satisfies Filtro] }
    expect(await servidor.banco.buscar(`${RAIZ}/esocial_por_gerar`, porGerar), id).toMatchObject([{ codigo: 'S-2200' }])
    await mudar({ esocial: { racaCor } })
    expect(await eventos('S-2200'), id).toMatchObject([{ situacao: 'rascunho' }])
  }
  // Same dates as the 'saida' case, but the last day is already there when the record is created.
  // Nothing was owed before the exit, so nothing is drafted.
  const deOutroTempo = await pessoa('de-outro-tempo', { admissao: ha(15), desligamentoEm: ha(3) })
  expect(await deOutroTempo.eventos('S-2200')).toEqual([])
})

test('um aumento: rascunho, desfeito, refeito, aceito, corrigido', async () => {
  const { admitir, mudar, eventos, gerar, enviar } = await pessoa('aumentada')
  await admitir()
  await expect(gerar('S-2206')).rejects.toThrow('Nada mudou')
  await mudar(aumento(230_000))
  const desfazer =
    noServidor<typeof import('../../servidor/descartarMudancaDesfeita.funcao')>('descartarMudancaDesfeita')
  // While the raise still stands on the record there is nothing undone to discard, so the function
  // must answer zero and leave the draft alone.
  expect(await desfazer({ funcionarioId: 'aumentada', aPartirDe: ha(5) })).toEqual({ descartados: 0 })
  await mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
  expect(await eventos('S-2206')).toMatchObject([{ situacao: 'descartado' }])
  await mudar(aumento(230_000, 'segunda'))
  await enviar('S-2206')
  expect(await eventos('S-2206', 'aceito')).toHaveLength(1)
  // Once the raise is accepted, neither its own day nor today has a difference left to send. The
  // next check asks for day 401, one day before the admission of day 400, and is refused for that
  // reason instead.
  for (const dtAlteracao of [ha(5), ha(0)]) await expect(gerar('S-2206', { dtAlteracao })).rejects.toThrow('Nada mudou')
  await expect(gerar('S-2206', { dtAlteracao: ha(401) })).rejects.toThrow('anterior à admissão')
  // The same entry on the same day with another amount corrects the accepted event: a
  // 'retificacao' that keeps dtAlteracao at ha(5). Salary is contract data, so no S-2205, which
  // carries personal data, may appear.
  await mudar(aumento(240_000, 'segunda'))
  expect(await eventos('S-2206', 'rascunho')).toMatchObject([
    { operacao: 'retificacao', entrada: { dtAlteracao: ha(5), contrato: { salarioCentavos: 240_000 } } },
  ])
  expect(await eventos('S-2205')).toEqual([])
})

test('o aumento aceito que se desfaz pede a exclusão; noutro dia, vai de novo; de volta ao dia dele, fica', async () => {
  const { admitir, mudar, eventos, enviar } = await pessoa('redatada')
  await admitir()
  await mudar(aumento(230_000))
  await enviar('S-2206')
  await mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
  expect(await eventos('S-3000', 'rascunho')).toMatchObject([{ referencia: { codigoExcluido: 'S-2206' } }])
  // Recording the raise again on the same day makes the record agree with what was accepted. The
  // pending exclusion is cancelled and the original S-2206 stays, with no second one beside it.
  await mudar(aumento(230_000))
  expect(await eventos('S-3000')).toMatchObject([{ situacao: 'cancelado' }])
  expect(await eventos('S-2206')).toMatchObject([{ situacao: 'aceito' }])
  // Moving the raise from ha(5) to ha(2) is not a correction of the accepted event: the old day
  // needs an exclusion and the new day an original event. The exclusion is sent first, and at the
  // end a single accepted event remains, dated ha(2).
  await mudar(aumento(230_000, 'primeira', ha(2)))
  expect(await eventos('S-3000', 'rascunho')).toHaveLength(1)
  expect(await eventos('S-2206', 'rascunho')).toMatchObject([{ operacao: 'original', entrada: { dtAlteracao: ha(2) } }])
  await enviar('S-3000')
  await enviar('S-2206')
  expect(await eventos('S-2206', 'aceito')).toMatchObject([{ entrada: { dtAlteracao: ha(2) } }])
})

test('o aumento desfeito enquanto o governo o recebia pede a exclusão quando a resposta chega', async () => {
  const { admitir, mudar, eventos } = await pessoa('apressada')
  await admitir()
  await mudar(aumento(230_000))
  const [{ id } = { id: '' }] = await eventos('S-2206')
  // From here the outcome is unknown. Undoing the raise now must not request an exclusion, because
  // there is no accepted event to exclude yet; the request appears when the acceptance is written.
  await gravar(`esocial_eventos/${id}`, { situacao: 'enviado' })
  await mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
  expect(await eventos('S-3000')).toEqual([])
  await gravar(`esocial_eventos/${id}`, { situacao: 'aceito', recibo: `1.1.${'1'.repeat(19)}` })
  expect(await eventos('S-3000')).toMatchObject([{ situacao: 'rascunho', referencia: { eventoExcluidoId: id } }])
})

test('o que se corrigiu enquanto o governo recebia o evento vai a seguir, quando a resposta chega', async () => {
  const { admitir, mudar, eventos, comOGoverno } = await pessoa('corrigida')
  await admitir()
  const atestado = { funcionarioId: 'corrigida', motivo: 'inss-doenca', inicio: ha(40), fim: ha(20) }
  const outro = { ...atestado, inicio: ha(15), fim: ha(12) }
  // Each row gives the change that is sent, the one made while it is in flight, and what the
  // follow-up must say. For the S-2206, 320_000 is with the government when the record drops to
  // 230_000, so acceptance must produce a 'retificacao' carrying 230_000.
  for (const [codigo, antes, depois, correcao] of [
    ['S-2206', aumento(320_000), aumento(230_000), { contrato: { salarioCentavos: 230_000 } }],
    ['S-2205', { numero: '7' }, { numero: '8' }, { trabalhador: { endereco: { numero: '8' } } }],
  ] as const) {
    await mudar(antes)
    const { aceitar } = await comOGoverno(codigo)
    await mudar(depois)
    await aceitar()
    expect(await eventos(codigo, 'rascunho')).toMatchObject([{ operacao: 'retificacao', entrada: correcao }])
  }
  await gravar('escalas_zeradas/mudou', atestado)
  const { aceitar } = await comOGoverno('S-2230')
  await gravar('escalas_zeradas/mudou', { fim: ha(25) })
  await aceitar()
  expect(await eventos('S-2230', 'rascunho')).toMatchObject([
    { operacao: 'retificacao', entrada: { fim: { dtTermAfast: ha(25) } } },
  ])
  // Putting the end back to ha(20) matches what was accepted, so the pending correction goes away.
  // That matters for the next comOGoverno, which takes the first S-2230 draft it finds and must
  // get the one for 'sumiu'.
  await gravar('escalas_zeradas/mudou', { fim: ha(20) })
  await gravar('escalas_zeradas/sumiu', outro)
  const { aceitar: aceitarOutro } = await comOGoverno('S-2230')
  await gravar('escalas_zeradas/sumiu', { canceladoEm: 'agora' })
  await aceitarOutro()
  expect(await eventos('S-3000', 'rascunho')).toMatchObject([{ referencia: { codigoExcluido: 'S-2230' } }])
})

test('aceito o aumento, nada mais vai se a ficha ficou como ele diz, ou já é a de outro contrato', async () => {
  // The matrícula matches the id of the third case, so this entry describes the very contract
  // whose raise is being accepted when the record already belongs to a newer one.
  const contratosAnteriores = [{ admissao: ha(400), desligamentoEm: ha(4), matricula: 'readmitida-antes' }]
  // Three things that may happen while the raise is in flight and must not lead to another event:
  // the CBO of the job changes in the settings, the raise is undone and recorded again with the
  // same amount and day, or the record passes to a new contract.
  const casos: [id: string, entretanto: (mudar: Awaited<ReturnType<typeof pessoa>>['mudar']) => Promise<void>][] = [
    ['de-outro-cbo', () => gravar('config/dp', { cargos: [{ nome: 'Vigilante', cbo: '5173-35' }] })],
    [
      'refeita',
      async mudar => {
        await mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
        await mudar(aumento(230_000, 'segunda'))
      },
    ],
    [
      'readmitida-antes',
      mudar => mudar({ matricula: 'nova', admissao: ha(3), vigenciasContratuais: [], contratosAnteriores }),
    ],
  ]
  for (const [id, entretanto] of casos) {
    const { admitir, mudar, eventos, comOGoverno } = await pessoa(id)
    await admitir()
    await mudar(aumento(230_000))
    const { aceitar } = await comOGoverno('S-2206')
    await entretanto(mudar)
    await aceitar()
    expect([...(await eventos('S-2206', 'rascunho')), ...(await eventos('S-3000'))], id).toEqual([])
    // The first case replaces the job list in config/dp, which all the tests share. It is put back
    // on each turn so that later records find the jobs of CARGOS_COM_CBO again.
    await gravar('config/dp', { cargos: CARGOS_COM_CBO })
  }
})

test('desfeito o aumento enquanto o governo recebia a correção dele, e recusada ela, o que ele aceitou se exclui', async () => {
  const { admitir, mudar, eventos, enviar, comOGoverno } = await pessoa('recusada')
  await admitir()
  await mudar(aumento(230_000))
  await enviar('S-2206')
  await mudar(aumento(240_000))
  // Two versions are in play: 230_000, which the government accepted, and the correction to
  // 240_000, still unanswered. Refusing the correction leaves the first one standing there while
  // the record no longer has any raise, so the accepted event is the one to exclude.
  const { recusar } = await comOGoverno('S-2206')
  await mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
  await recusar()
  expect(await eventos('S-3000')).toMatchObject([{ situacao: 'rascunho', referencia: { codigoExcluido: 'S-2206' } }])
})

test.each([
  ['por aprovar', 'rascunho'],
  ['já aprovado', 'na_fila'],
])('o aumento registrado de novo, e %s, enquanto o governo excluía o desfeito vai como novo', async (_, situacao) => {
  // The situation is part of the id because both rows run against the same database; sharing a
  // person would mix the events of one run with those of the other.
  const { admitir, mudar, eventos, enviar, comOGoverno } = await pessoa(`arrependida-${situacao}`)
  await admitir()
  await mudar(aumento(230_000))
  await enviar('S-2206')
  await mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
  // The returned answers are not used: this step just leaves the exclusion in flight, and its
  // acceptance goes through aceitarEvento further down.
  await comOGoverno('S-3000')
  await mudar(aumento(230_000, 'segunda'))
  if (situacao === 'na_fila') await enviar('S-2206')
  const [exclusao] = await eventos('S-3000')
  await naMesaDoServidor(servidor.banco, AMBIENTE_DE_TESTE, mesa => aceitarEvento(mesa, exclusao!, { recibo: '1' }))
  expect(await eventos('S-2206', 'excluido')).toHaveLength(1)
  // The new raise was recorded while the old event still existed, so it could have been tied to it
  // as a correction. After the exclusion there is nothing left to correct, hence 'original' with
  // substitui null, and the event keeps the situation it had, draft or queued.
  expect(await eventos('S-2206', situacao)).toMatchObject([{ operacao: 'original', substitui: null }])
})

test('o evento recusado de quem já foi para outra empresa se reenvia como estava', async () => {
  const { admitir, mudar, eventos } = await pessoa('transferida')
  await admitir()
  await mudar({ numero: '7' })
  const [{ id } = { id: '' }] = await eventos('S-2205')
  await gravar(`esocial_eventos/${id}`, { situacao: 'rejeitado' })
  // The record now says number 8 and company 'sul', but the refused event was about number 7.
  // Sending it again must keep its own content rather than rebuild it from a record that has moved
  // on.
  await mudar({ empresaId: 'sul', transferenciaId: 't', numero: '8' })
  await pedirAoEsocial<typeof import('../../eventos/servidor/reenviar.acao')>({ acao: 'reenviar', eventoId: id })
  await servidor.gatilhos.esperar()
  expect(await eventos('S-2205')).toMatchObject([
    { situacao: 'aceito', entrada: { trabalhador: { endereco: { numero: '7' } } } },
  ])
})

test('a admissão de um contrato que acabou não se retifica com os dados do novo', async () => {
  const { admitir, mudar, eventos } = await pessoa('readmitida')
  await admitir()
  // The former contract carries the matrícula the admission was accepted with, while the record
  // itself now has 'nova'. Rebuilding that S-2200 from the record would put the new contract's
  // data into the old admission, so the request is refused.
  const contrato = { admissao: ha(400), desligamentoEm: ha(40), matricula: 'readmitida' }
  await mudar({ matricula: 'nova', admissao: ha(3), contratosAnteriores: [contrato] })
  const aceita = (await eventos('S-2200', 'aceito'))[0]!
  const retificar = { acao: 'retificar', eventoId: aceita.id }
  await expect(pedirAoEsocial<typeof import('../../eventos/servidor/retificar.acao')>(retificar)).rejects.toThrow(
    'já é a de outro contrato',
  )
})

test('admitida depois do aumento, entra com o salário de então e o aumento vem atrás; o endereço vai e volta', async () => {
  // The raise is already on the record when the admission is requested. The S-2200 takes 212_540,
  // the salary in antes, and the raise to 230_000 follows as an S-2206 of its own.
  const { admitir, mudar, eventos } = await pessoa('antiga', { ...aumento(230_000), numero: '1' })
  await admitir()
  expect(await eventos('S-2200')).toMatchObject([
    { situacao: 'aceito', entrada: { contrato: { salarioCentavos: 212_540 } } },
  ])
  expect(await eventos('S-2206')).toMatchObject([{ situacao: 'rascunho' }])
  // A change of address carries no date of its own, so it is dated today. Going back to number 1
  // before it is sent leaves nothing to tell, and the draft is cancelled.
  await mudar({ numero: '2' })
  expect(await eventos('S-2205')).toMatchObject([{ situacao: 'rascunho', entrada: { dtAlteracao: hoje() } }])
  await mudar({ numero: '1' })
  expect(await eventos('S-2205')).toMatchObject([{ situacao: 'cancelado' }])
})

test('o afastamento que foi sem volta ganha um término à parte; cancelado, pede a exclusão', async () => {
  const { admitir, eventos, enviar, gerar } = await pessoa('afastada')
  await admitir()
  await gravar('escalas_zeradas/z', { funcionarioId: 'afastada', motivo: 'inss-doenca', inicio: ha(40) })
  await enviar('S-2230')
  // The leave sent above has no end, so it still covers ha(3) and a second one cannot start inside
  // it. With '<' as the reason the same overlap exists, yet the complaint is about the reason:
  // that check comes first.
  const daCentral = { tipo: 'central', afastamentoId: 'x', codMotAfast: '29', inicio: ha(3) }
  await expect(gerar('S-2230', daCentral)).rejects.toThrow('já tem um afastamento')
  await expect(gerar('S-2230', { ...daCentral, codMotAfast: '<' })).rejects.toThrow('Diga o motivo')
  // The start has already been accepted without an end, so the end travels in an original event of
  // its own, with inicio null, and not as a correction.
  await gravar('escalas_zeradas/z', { fim: ha(10) })
  expect(await eventos('S-2230', 'rascunho')).toMatchObject([
    { operacao: 'original', entrada: { inicio: null, fim: { dtTermAfast: ha(10) } } },
  ])
  // Cancelling treats the two events differently: the end, still a draft, is just cancelled, while
  // the accepted start needs an exclusion. Clearing canceladoEm afterwards withdraws that
  // exclusion.
  await gravar('escalas_zeradas/z', { canceladoEm: 'agora' })
  expect(await eventos('S-2230', 'cancelado')).toHaveLength(1)
  expect(await eventos('S-3000')).toMatchObject([{ situacao: 'rascunho', referencia: { codigoExcluido: 'S-2230' } }])
  await gravar('escalas_zeradas/z', { canceladoEm: null })
  expect(await eventos('S-3000')).toMatchObject([{ situacao: 'cancelado' }])
})

test('marcada como já no governo, a admissão aprovada não vai, e quem esperava por ela segue', async () => {
  await gravar('empresas/nova-sa', empresaPronta({}, { id: 'nova-sa', cnpj: '12.345.678/0001-95' }))
  await gravar('esocial_config/nova-sa', { ambiente: 'producao' })
  const empregador = { acao: 'gerar', empresaId: 'nova-sa', codigo: 'S-1000' }
  // The employer's S-1000 is generated but not approved. That keeps the approved admission from
  // going out, and the leave behind it stays waiting, which is the situation the rest of the test
  // needs.
  await pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>(empregador)
  const { eventos, enviar, mudar } = await pessoa('migrada', { empresaId: 'nova-sa', admissao: ha(20) })
  await gravar('escalas_zeradas/migrada', { funcionarioId: 'migrada', motivo: 'inss-doenca', inicio: ha(2) })
  await enviar('S-2200')
  await enviar('S-2230')
  expect(await eventos('S-2230', 'aguardando_dependencia')).toHaveLength(1)
  const admissaoNoGoverno = { informadoEm: ha(0), informadoPor: 'DP' }
  await mudar({ esocial: { ...fichaPronta().esocial, admissaoNoGoverno } })
  const [admissao] = await eventos('S-2200')
  expect(admissao?.situacao).toBe('cancelado')
  // Cancelling the admission is not enough: the leave would wait forever for an event that will
  // never be accepted, so its id must also leave dependeDe.
  expect((await eventos('S-2230'))[0]?.dependeDe).not.toContain(admissao?.id)
})

test('de quem outro sistema declarou, a alteração diz o que tiraria; a do estrangeiro dá-se por feita no site do governo', async () => {
  await gravar('empresas/migrou', empresaPronta({}, { id: 'migrou', cnpj: '33.000.167/0001-01' }))
  await gravar('esocial_config/migrou', { ambiente: 'producao' })
  const admissaoNoGoverno = { informadoEm: ha(0), informadoPor: 'DP' }
  // Without paisNac, a record whose admission came from another system cannot produce its first
  // S-2205: as the expected message says, a blank would make the person Brazilian at the
  // government. The change waits in esocial_por_gerar with that as the one thing missing.
  const { paisNac: _, ...semPais } = fichaPronta().esocial!
  const vinda = { empresaId: 'migrou', esocial: { ...semPais, admissaoNoGoverno } }
  const { mudar, eventos, comOGoverno } = await pessoa('rita', vinda)
  const porGerar = async () =>
    (
      await servidor.banco.buscar<EventoPorGerar>(`${RAIZ}/esocial_por_gerar`, {
        filtros: [['funcionarioId', '==', 'rita']],
      })
    ).map(({ id, faltas }) => ({ id, faltas: faltas.map(({ oQueFalta }) => oQueFalta) }))
  await mudar({ tel: '(21) 99876-0001' })
  expect(await porGerar()).toMatchObject([
    { faltas: ['Diga a nacionalidade: em branco, a alteração faria a pessoa brasileira no governo.'] },
  ])

  await mudar({ esocial: { paisNac: '341' } })
  const [{ id: porGerarId } = { id: '' }, ...outras] = await porGerar()
  expect(outras).toEqual([])
  const informar = () =>
    pedirAoEsocial<typeof import('./alteracaoInformada.acao')>({ acao: 'alteracaoInformada', porGerarId })
  await informar()
  // Running the routine again is the point here: a change already declared as informed must not be
  // put back on the list. A later change, the second phone number, is a new fact and does bring
  // back an entry.
  await servidor.rotinas.rodar('eventosPorGerar', AMBIENTE_DE_TESTE)
  expect(await porGerar()).toEqual([])
  expect(await servidor.banco.buscar(`${RAIZ}/esocial_trilha`)).toContainEqual(
    expect.objectContaining({ acao: 'alteracaoInformada', empresaId: 'migrou', porNome: expect.any(String) }),
  )
  await mudar({ tel: '(21) 99876-0002' })
  expect(await porGerar()).toHaveLength(1)

  const avisos = async () => (await eventos('S-2205', 'rascunho'))[0]?.avisos?.map(({ oQueFalta }) => oQueFalta)
  // With paisNac '105' the draft can be made, and its warning lists what the record leaves blank.
  // The list shrinks as the record is completed: once a hearing disability is filled in, 'sem
  // deficiência' disappears and the other two remain.
  for (const [esocial, tiraria] of [
    [{ paisNac: '105' }, 'sem deficiência, sem dependentes, sem nome social'],
    [{ deficiencia: { auditiva: true } }, 'sem dependentes, sem nome social'],
  ] as const) {
    await mudar({ esocial })
    expect(await avisos()).toEqual([
      `Esta alteração troca tudo o que o sistema anterior declarou: no governo, a pessoa fica ${tiraria}. Se não é assim, complete a ficha antes.`,
    ])
  }
  await (await comOGoverno('S-2205')).aceitar()
  expect(await eventos('S-2205', 'rascunho')).toEqual([])
  // After one S-2205 has been accepted, the next change no longer replaces an unknown earlier
  // declaration, so the draft comes without warnings.
  await mudar({ tel: '(21) 99876-0003' })
  expect(await avisos()).toEqual([])
})

test('o que se completa depois na ficha chega à primeira alteração, e não faz outra que a desminta', async () => {
  await gravar('empresas/migrou', empresaPronta({}, { id: 'migrou', cnpj: '33.000.167/0001-01' }))
  await gravar('esocial_config/migrou', { ambiente: 'producao' })
  const { paisNac: _, ...semPais } = fichaPronta().esocial!
  const casos: [id: string, esocial: Funcionario['esocial'], completa: Funcionario['esocial']][] = [
    ['surda', fichaPronta().esocial, { deficiencia: { auditiva: true } }],
    ['sem-pais', semPais, { paisNac: '105' }],
  ]
  for (const [id, esocial, completa] of casos) {
    const admissaoNoGoverno = { informadoEm: ha(0), informadoPor: 'DP' }
    const { mudar, eventos } = await pessoa(id, { empresaId: 'migrou', esocial: { ...esocial, admissaoNoGoverno } })
    // Called directly in order to date the change yesterday; a plain write to the record would
    // date it today. Completing the record afterwards must feed this same change, so the result is
    // a single draft still dated ha(1), not a second one dated today that would contradict it.
    const mudou = (mesa: MesaDoEsocial) => acompanharAlteracao(mesa, id, 'S-2205', ha(1))
    await naMesaDoServidor(servidor.banco, AMBIENTE_DE_TESTE, mudou)
    await mudar({ esocial: completa })
    const alteracoes = (await eventos('S-2205')).map(({ entrada, situacao }) => ({ situacao, ...entrada }))
    expect(alteracoes, id).toMatchObject([{ situacao: 'rascunho', dtAlteracao: ha(1), trabalhador: completa }])
  }
})

test.each([
  ['aprovada', 'aguardando_dependencia'],
  ['recusada', 'rejeitado'],
])('a admissão %s na empresa errada não vai, se a ficha muda de empresa', async (_, situacao) => {
  // The employer's S-1000 is generated and left unapproved, so the approved admission waits
  // instead of being accepted. A later write sets the situation of the row, which is how the
  // 'rejeitado' case is reached.
  await gravar('empresas/errada', empresaPronta({}, { id: 'errada', cnpj: '22.334.455/0001-86' }))
  await gravar('esocial_config/errada', { ambiente: 'falso' })
  const empregador = { acao: 'gerar', empresaId: 'errada', codigo: 'S-1000' }
  await pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>(empregador)
  const id = `trocada-${situacao}`
  const { eventos, enviar, mudar } = await pessoa(id, { empresaId: 'errada', admissao: ha(12) })
  await gravar(`escalas_zeradas/${id}`, { funcionarioId: id, motivo: 'inss-doenca', inicio: ha(2) })
  await enviar('S-2200')
  await enviar('S-2230')
  await gravar(`esocial_eventos/${(await eventos('S-2200'))[0]?.id}`, { situacao })
  await mudar({ empresaId: 'norte' })
  // Com ela vai o afastamento, que na empresa errada ficaria para sempre à espera.
  for (const codigo of ['S-2200', 'S-2230']) {
    const onde = (await eventos(codigo)).map(({ empresaId, situacao }) => `${empresaId} ${situacao}`).sort()
    expect(onde, codigo).toEqual(['errada cancelado', 'norte rascunho'])
  }
})

test('a admissão que o governo recusa depois de a ficha mudar de empresa não se repete, nem deixa à espera o afastamento', async () => {
  const { comOGoverno, enviar, eventos, mudar } = await pessoa('recusada-tarde', { admissao: ha(12) })
  await gravar('escalas_zeradas/tarde', { funcionarioId: 'recusada-tarde', motivo: 'inss-doenca', inicio: ha(2) })
  // The move to 'sul' happens while the admission is in flight. Until the answer comes both events
  // must stay as they are, because the admission might still be accepted. The refusal then settles
  // both: neither the admission nor the leave that waited for it has a reason to remain.
  const { recusar } = await comOGoverno('S-2200')
  await enviar('S-2230')
  await mudar({ empresaId: 'sul' })
  const quais = async () => [...(await eventos('S-2200')), ...(await eventos('S-2230'))].map(um => um.situacao)
  expect(await quais()).toEqual(['enviado', 'aguardando_dependencia'])
  await recusar()
  expect(await quais()).toEqual(['cancelado', 'cancelado'])
})

test('o afastamento preparado na matriz não fica lá, se a ficha passa à filial e dela a outro empregador', async () => {
  // The first two companies share the CNPJ root 22.334.455, so moving between them stays within
  // one employer, and 'norte' is another. No event is expected under 'filial-errada'; the leave
  // still filed under 'errada' must be found and cancelled at the second move, although the record
  // was no longer there.
  await gravar('empresas/errada', empresaPronta({}, { id: 'errada', cnpj: '22.334.455/0001-86' }))
  await gravar('empresas/filial-errada', empresaPronta({}, { id: 'filial-errada', cnpj: '22.334.455/0002-67' }))
  for (const id of ['errada', 'filial-errada']) await gravar(`esocial_config/${id}`, { ambiente: 'falso' })
  const { eventos, mudar } = await pessoa('duas-vezes', { empresaId: 'errada', admissao: ha(12) })
  await gravar('escalas_zeradas/duas-vezes', { funcionarioId: 'duas-vezes', motivo: 'inss-doenca', inicio: ha(2) })
  await mudar({ empresaId: 'filial-errada' })
  await mudar({ empresaId: 'norte' })
  const quais = (await eventos('S-2230')).map(({ empresaId, situacao }) => `${empresaId} ${situacao}`).sort()
  expect(quais).toEqual(['errada cancelado', 'norte rascunho'])
})

test('a admissão por aprovar de um emprego que já acabou continua a dever-se, se a pessoa volta noutra empresa', async () => {
  // 'errada' is not created here: its company document and configuration come from the tests
  // above, which have to run first.
  const { eventos, mudar } = await pessoa('voltou', { empresaId: 'errada', admissao: ha(20) })
  // This entry is what sets the case apart from a wrong company being corrected. The job at
  // 'errada' really existed and ended, so its draft admission is kept and a second one is drafted
  // for 'norte'.
  const contratosAnteriores = [{ admissao: ha(20), desligamentoEm: ha(5), matricula: 'voltou' }]
  await mudar({ empresaId: 'norte', matricula: 'de novo', admissao: ha(1), contratosAnteriores })
  const quais = (await eventos('S-2200')).map(({ empresaId, situacao }) => `${empresaId} ${situacao}`).sort()
  expect(quais).toEqual(['errada rascunho', 'norte rascunho'])
})

test('a licença aprovada antes de começar espera pelo seu dia na fila; adiada ou cancelada, já não vai como estava', async () => {
  const { admitir, eventos, enviar } = await pessoa('gestante')
  await admitir()
  // Start in 20 days and end in 139, which is 120 days counting both ends. The approved event is
  // queued with its next attempt on the start date itself.
  const [inicio, fim] = [ha(-20), ha(-139)]
  await gravar('escalas_zeradas/gestante', { funcionarioId: 'gestante', motivo: 'maternidade', inicio })
  await enviar('S-2230')
  expect((await eventos('S-2230', 'na_fila'))[0]?.proximaTentativaEm?.slice(0, 10)).toBe(inicio)
  // Adding the end changes an event that was already approved, so it goes back to draft and must
  // be approved again. The empty objects in the assertion just require that both a start and an
  // end are present.
  await gravar('escalas_zeradas/gestante', { fim })
  expect(await eventos('S-2230')).toMatchObject([{ situacao: 'rascunho', entrada: { inicio: {}, fim: {} } }])
  await enviar('S-2230')
  await gravar('escalas_zeradas/gestante', { canceladoEm: 'agora' })
  expect(await eventos('S-2230')).toMatchObject([{ situacao: 'cancelado' }])
})

test('a licença já aprovada também espera que se exclua o afastamento que se cancelou depois', async () => {
  const { admitir, eventos, enviar } = await pessoa('engano-no-inss')
  await admitir()
  const zerar = (id: string, dados: object) =>
    gravar(`escalas_zeradas/${id}`, { funcionarioId: 'engano-no-inss', ...dados })
  await zerar('engano', { motivo: 'inss-doenca', inicio: ha(20) })
  await enviar('S-2230')
  await zerar('parto', { motivo: 'maternidade', inicio: ha(-5), fim: ha(-124) })
  await enviar('S-2230')
  await zerar('engano', { canceladoEm: new Date().toISOString() })
  const [licenca] = await eventos('S-2230', 'na_fila')
  // Clearing the next attempt removes the wait for the start date, five days ahead, so that the
  // queue takes the leave up now. It must then stop at the unsent exclusion of the mistaken leave
  // and go on once that exclusion is accepted.
  await naMesaDoServidor(servidor.banco, AMBIENTE_DE_TESTE, async mesa =>
    mesa.mudarEvento(licenca!.id, { proximaTentativaEm: null }),
  )
  await servidor.gatilhos.esperar()
  expect(await eventos('S-2230', 'aguardando_dependencia')).toMatchObject([{ id: licenca!.id }])
  await enviar('S-3000')
  expect((await eventos('S-2230')).map(({ situacao }) => situacao).sort()).toEqual(['aceito', 'excluido'])
})

test('a saída registrada tarde espera que se exclua o que veio depois dela; desfeita, volta a dever-se', async () => {
  const { admitir, mudar, eventos, enviar } = await pessoa('saiu-ha-dias')
  await admitir()
  await mudar(aumento(230_000))
  await enviar('S-2206')
  const licenca = { funcionarioId: 'saiu-ha-dias', motivo: 'inss-doenca', inicio: ha(4), fim: ha(2) }
  await gravar('escalas_zeradas/saiu-ha-dias', licenca)
  await enviar('S-2230')
  const referencia = { tipo: 'pessoa', funcionarioId: 'saiu-ha-dias', matricula: 'saiu-ha-dias' }
  const saida = { codigo: 'S-2299', ambiente: 'falso', empresaId: 'norte', referencia, entrada: { dtDeslig: ha(9) } }
  // The order matters: the last day goes on the record first, so the exclusions exist when the
  // S-2299 is approved and can be made its dependencies. The fixed document id lets the second
  // call reuse the same exit event.
  const registrar = async () => {
    await mudar({ desligamentoEm: ha(9) })
    await gravar('esocial_eventos/saida-tarde', { ...saida, situacao: 'rascunho' })
    await enviar('S-2299')
  }
  const quais = async (codigo: string) => (await eventos(codigo)).map(({ situacao }) => situacao)
  await registrar()
  // The exit is on ha(9), the raise on ha(5) and the leave starts on ha(4). Both were accepted and
  // both fall after the exit, so there are two exclusions, and the S-2299 must name both in
  // dependeDe.
  const exclusoes = (await eventos('S-3000', 'rascunho')).map(({ id }) => id)
  expect(exclusoes).toHaveLength(2)
  expect(await quais('S-2299')).toEqual(['aguardando_dependencia'])
  expect((await eventos('S-2299'))[0]?.dependeDe).toEqual(expect.arrayContaining(exclusoes))

  // Afinal saiu hoje: as exclusões já não se fazem, e ninguém espera por elas.
  await mudar({ desligamentoEm: ha(0) })
  expect(await quais('S-3000')).toEqual(['cancelado', 'cancelado'])
  expect((await eventos('S-2299'))[0]?.dependeDe).toEqual([])
  expect([...(await quais('S-2206')), ...(await quais('S-2230'))]).toEqual(['aceito', 'aceito'])

  await registrar()
  await enviar('S-3000')
  expect([...(await quais('S-2206')), ...(await quais('S-2230'))]).toEqual(['excluido', 'excluido'])
  // This time the exclusions were accepted, so there is no event to bring back. An empty last day
  // makes veioDepois false, the raise and the leave are owed again, and both are drafted as
  // 'original'.
  await mudar({ desligamentoEm: '' })
  for (const codigo of ['S-2206', 'S-2230'])
    expect(await eventos(codigo, 'rascunho'), codigo).toMatchObject([{ operacao: 'original' }])
})

test('passada a outro empregador num dia que já foi, o aumento que lá se contou depois dele exclui-se', async () => {
  const { admitir, mudar, eventos, enviar } = await pessoa('passou-antes')
  await admitir()
  await mudar(aumento(230_000))
  await enviar('S-2206')
  // The last day at the origin is ha(9) and the raise of ha(5) was told there, so for 'norte' it
  // comes after the exit. The transfer must therefore draft its exclusion in 'norte'.
  await pedirAoEsocial<typeof import('../../pessoas/transferencia/servidor/transferir.acao')>({
    ...{ acao: 'transferir', funcionarioId: 'passou-antes', empresaId: 'norte' },
    ...{ empresaDestinoId: 'sul', ultimoDiaNaOrigem: ha(9) },
  })
  await servidor.gatilhos.esperar()
  const [exclusao] = await eventos('S-3000', 'rascunho')
  // A que se pediu no empregador de agora não é desta saída.
  const noDestino = { ...exclusao, empresaId: 'sul', chave: 'sul' }
  const [mudanca] = await eventos('S-2206', 'aceito')
  // A copy of the accepted raise and of its exclusion is planted in 'sul' for the same person. The
  // exit from 'norte' must depend on its own exclusion alone, which is why the final assertion
  // compares the whole dependeDe list.
  await gravar('esocial_eventos/mudanca-no-sul', { ...mudanca, empresaId: 'sul', chave: 'mudanca-no-sul' })
  const referencia = { ...exclusao?.referencia, eventoExcluidoId: 'mudanca-no-sul' }
  await gravar('esocial_eventos/exclusao-no-sul', { ...noDestino, referencia })
  await enviar('S-2299')
  expect(exclusao).toMatchObject({ empresaId: 'norte', referencia: { codigoExcluido: 'S-2206' } })
  expect((await eventos('S-2299', 'aguardando_dependencia'))[0]?.dependeDe).toEqual([exclusao?.id])
})

test('a licença marcada para depois da saída já não vai; desfeita a saída, volta a dever-se', async () => {
  const { admitir, eventos, enviar, mudar } = await pessoa('saiu-antes')
  await admitir()
  await gravar('escalas_zeradas/saiu-antes', { funcionarioId: 'saiu-antes', motivo: 'inss-doenca', inicio: ha(-20) })
  await enviar('S-2230')
  // The leave starts in 20 days and the exit is in 3, so it will never begin under this contract,
  // and being already approved does not save it. Clearing the last day brings it back as a new
  // draft, to be approved again.
  await mudar({ desligamentoEm: ha(-3) })
  expect(await eventos('S-2230')).toMatchObject([{ situacao: 'cancelado' }])
  await mudar({ desligamentoEm: '' })
  expect(await eventos('S-2230', 'rascunho')).toHaveLength(1)
})

test('o afastamento que volta com as mesmas datas, durante ou depois da exclusão, vai de novo ao governo, uma vez', async () => {
  const { admitir, eventos, enviar } = await pessoa('de-volta')
  const [inicio, fim] = [ha(40), ha(10)]
  await admitir()
  await gravar('escalas_zeradas/volta', { funcionarioId: 'de-volta', motivo: 'inss-doenca', inicio })
  await enviar('S-2230')
  // The start is sent first and the end later, so the government holds two events for one leave,
  // and cancelling it asks for two exclusions.
  await gravar('escalas_zeradas/volta', { fim })
  await enviar('S-2230')
  await gravar('escalas_zeradas/volta', { canceladoEm: 'agora' })
  const exclusoes = await eventos('S-3000', 'rascunho')
  expect(exclusoes).toHaveLength(2)
  for (const { id } of exclusoes) await gravar(`esocial_eventos/${id}`, { situacao: 'enviado' })
  await gravar('escalas_zeradas/volta', { canceladoEm: null })
  // Gives 0 to the exclusion of the end and 1 to the other, so sorting puts the end first. The end
  // has to be excluded before the start it closes.
  const doTermino = ({ referencia }: EventoEsocial) => Number(!referencia?.fato?.includes('/termino'))
  for (const exclusao of exclusoes.sort((a, b) => doTermino(a) - doTermino(b))) {
    // Checked before each acceptance: the leave is valid again on the record, but while either of
    // the two events is still being excluded no new one may be drafted.
    expect(await eventos('S-2230', 'rascunho')).toEqual([])
    // The object was read when the exclusion was still a draft, so its situation is updated to
    // match what was stored before it is handed to aceitarEvento.
    const enviada = { ...exclusao, situacao: 'enviado' } as const
    await naMesaDoServidor(servidor.banco, AMBIENTE_DE_TESTE, mesa => aceitarEvento(mesa, enviada, { recibo: '1' }))
    await servidor.gatilhos.esperar()
  }
  // What comes back is one event with both start and end, not the original pair. The same is
  // expected below when the leave returns after the exclusion has finished.
  const inteiro = { operacao: 'original', entrada: { inicio: { dtIniAfast: inicio }, fim: { dtTermAfast: fim } } }
  expect(await eventos('S-2230', 'rascunho')).toMatchObject([inteiro])

  await enviar('S-2230')
  await gravar('escalas_zeradas/volta', { canceladoEm: 'agora' })
  await enviar('S-3000')
  expect(await eventos('S-2230', 'aceito')).toEqual([])
  await gravar('escalas_zeradas/volta', { canceladoEm: null })
  expect(await eventos('S-2230', 'rascunho')).toMatchObject([inteiro])
})

test('o atestado que passa ao INSS, e depois se prolonga, é para o governo um afastamento só', async () => {
  const { admitir, eventos, enviar } = await pessoa('prolongada')
  await admitir()
  const atestado = async (grupoId: string, de: number, ate: number) => {
    // A certificate is stored day by day, with two documents for each date that share the same id.
    // The group ties the days together: 'a' runs from 40 to 21 days ago, which is 20 days.
    for (const data of datasDoPeriodo(ha(de), ha(ate))) {
      const dia = { funcionarioId: 'prolongada', grupoId, data, status: 'Atestado' }
      await gravar(`ocorrencias_detalhe/p${data}`, { ...dia, motivo: 'atestado' })
      await gravar(`ocorrencias/p${data}`, dia)
    }
  }
  await atestado('a', 40, 21)
  await enviar('S-2230')
  // The INSS leave covers the last five days of the certificate, 25 to 21 days ago. Any exclusion
  // this calls for is sent before the S-2230 drafts.
  const noInss = { funcionarioId: 'prolongada', motivo: 'inss-doenca', inicio: ha(25), fim: ha(21) }
  await gravar('escalas_zeradas/prolongada', noInss)
  await enviar('S-3000')
  await enviar('S-2230')
  // The second certificate starts the day after the first ends, and alone it drafts nothing. When
  // the INSS leave is extended to the same end, the accepted leave gets one correction running
  // from ha(40) to ha(11), with no exclusion and no second leave.
  await atestado('b', 20, 11)
  expect(await eventos('S-2230', 'rascunho')).toEqual([])
  await gravar('escalas_zeradas/prolongada', { fim: ha(11) })
  expect(await eventos('S-2230', 'rascunho')).toMatchObject([
    { operacao: 'retificacao', entrada: { inicio: { dtIniAfast: ha(40) }, fim: { dtTermAfast: ha(11) } } },
  ])
  expect(await eventos('S-3000', 'rascunho')).toEqual([])
})

test('cancelado com uma correção ainda por enviar, o atestado que o governo tem pede a exclusão', async () => {
  const { admitir, eventos, enviar } = await pessoa('curada')
  await admitir()
  await gravar('escalas_zeradas/c', { funcionarioId: 'curada', motivo: 'inss-doenca', inicio: ha(40), fim: ha(20) })
  await enviar('S-2230')
  // The correction to ha(15) is still a draft when the leave is cancelled. It must disappear, and
  // the exclusion has to aim at the version already accepted, which ended on ha(20).
  await gravar('escalas_zeradas/c', { fim: ha(15) })
  expect(await eventos('S-2230', 'rascunho')).toHaveLength(1)
  await gravar('escalas_zeradas/c', { canceladoEm: 'agora' })
  expect(await eventos('S-2230', 'rascunho')).toEqual([])
  expect(await eventos('S-3000')).toMatchObject([{ situacao: 'rascunho', referencia: { codigoExcluido: 'S-2230' } }])
})

test('férias: só as da pessoa, e o rascunho some com elas', async () => {
  const [{ admitir, eventos }, outra] = [await pessoa('de-ferias'), await pessoa('colega')]
  await Promise.all([admitir(), outra.admitir()])
  // Thirty days of holiday, from 30 to 59 days ahead, earned over a period of 365 days, from 400
  // to 36 days ago.
  const ferias = {
    funcionarioId: 'de-ferias',
    inicio: ha(-30),
    fim: ha(-59),
    aquisitivoDe: ha(400),
    aquisitivoAte: ha(36),
  }
  await gravar('ferias/f', { ...ferias, status: 'Programada' })
  expect(await eventos('S-2230')).toMatchObject([{ situacao: 'rascunho', origem: { tipo: 'ferias', feriasId: 'f' } }])
  // The holiday exists but belongs to someone else; its id alone must not be enough to draft an
  // event for a colleague.
  await expect(outra.gerar('S-2230', { tipo: 'ferias', feriasId: 'f' })).rejects.toThrow('não são desta pessoa')
  await gravar('ferias/f', { status: 'Cancelada' })
  expect(await eventos('S-2230')).toMatchObject([{ situacao: 'cancelado' }])
})

test('o atestado de antes da transferência, entregue depois dela, é da empresa e da matrícula de então', async () => {
  const { admitir, mudar, eventos, gerar } = await pessoa('de-la')
  await admitir()
  const transferencia = { tpAdmissao: '2', matriculaAnterior: 'de-la', dtTransf: ha(20) }
  await mudar({
    empresaId: 'sul',
    matricula: 'nova',
    transferenciaId: 't',
    esocial: { transferencia },
    empresasAnteriores: [
      { empresaId: 'norte', ate: mesAnterior(ha(20).slice(0, 7)), ultimoDia: ha(21), transferenciaId: 't' },
    ],
  })
  // The transfer was on ha(20) and the last day at the origin ha(21). A leave from 40 to 30 days
  // ago falls wholly before that, so it belongs to 'norte' under the old matrícula 'de-la',
  // although the record already says 'sul' and 'nova'.
  await gravar('escalas_zeradas/tarde', {
    funcionarioId: 'de-la',
    motivo: 'inss-doenca',
    inicio: ha(40),
    fim: ha(30),
  })
  const daOrigem = { empresaId: 'norte', situacao: 'rascunho', entrada: { matricula: 'de-la' } }
  expect(await eventos('S-2230')).toMatchObject([daOrigem])
  await gravar('escalas_zeradas/tarde', { inicio: ha(38) })
  expect(await eventos('S-2230')).toMatchObject([{ ...daOrigem, entrada: { inicio: { dtIniAfast: ha(38) } } }])
  await gravar('escalas_zeradas/tarde', { canceladoEm: 'agora' })
  expect(await eventos('S-2230')).toMatchObject([{ situacao: 'cancelado' }])
  await gravar('escalas_zeradas/tarde', { canceladoEm: null })
  expect(await eventos('S-2230', 'rascunho')).toMatchObject([daOrigem])
  // A leave requested by hand, from 28 to 25 days ago, follows the same rule and joins the first
  // one in the company of origin.
  await gerar('S-2230', { tipo: 'central', afastamentoId: 'x', codMotAfast: '29', inicio: ha(28), fim: ha(25) })
  expect(await eventos('S-2230', 'rascunho')).toMatchObject([daOrigem, daOrigem])
})

test('depois de duas transferências, cada empresa por onde a pessoa passou informa os atestados do seu tempo', async () => {
  const { admitir, mudar, eventos } = await pessoa('de-duas')
  await admitir()
  const [primeira, segunda] = [ha(60), ha(20)]
  // The last day in a company is the eve of the transfer, and ate is the month before it. With
  // transfers on ha(60) and ha(20), 'norte' runs up to ha(61) and 'oeste' from ha(60) to ha(21).
  const passagem = (empresaId: string, transferenciaId: string, dtTransf: string, matricula: string) => {
    const ate = mesAnterior(dtTransf.slice(0, 7))
    return { empresaId, transferenciaId, matricula, ate, ultimoDia: somarDias(dtTransf, -1) }
  }
  await mudar({
    empresaId: 'sul',
    transferenciaId: 't2',
    esocial: { transferencia: { tpAdmissao: '2', matriculaAnterior: 'do-meio', dtTransf: segunda } },
    empresasAnteriores: [passagem('norte', 't1', primeira, 'de-duas'), passagem('oeste', 't2', segunda, 'do-meio')],
  })
  const afastar = (inicio: string, fim: string) =>
    gravar('escalas_zeradas/longe', { funcionarioId: 'de-duas', motivo: 'inss-doenca', inicio, fim })
  // From 80 to 62 days ago the leave fits entirely in the time at 'norte', one day short of its
  // last. Stretched to ha(50) further down, it crosses into 'oeste', and the draft is cancelled
  // without another taking its place.
  await afastar(ha(80), ha(62))
  const naPrimeira = { empresaId: 'norte', situacao: 'rascunho', entrada: { matricula: 'de-duas' } }
  expect(await eventos('S-2230')).toMatchObject([naPrimeira])
  await afastar(ha(78), ha(62))
  expect(await eventos('S-2230')).toMatchObject([{ ...naPrimeira, entrada: { inicio: { dtIniAfast: ha(78) } } }])
  // O que passa da transferência não é só dela.
  await afastar(ha(78), ha(50))
  expect(await eventos('S-2230')).toMatchObject([{ situacao: 'cancelado' }])
})

test('a matrícula com que o governo admitiu vale para os eventos seguintes, mude-se ou não a da ficha', async () => {
  const { mudar } = await pessoa('renumerada')
  const referencia = { tipo: 'pessoa', funcionarioId: 'renumerada', matricula: 'renumerada' }
  const entrada = { contrato: { matricula: 'renumerada' } }
  const evento = {
    codigo: 'S-2200',
    ambiente: 'producao',
    empresaId: 'norte',
    situacao: 'enviado',
    referencia,
    entrada,
  }
  await gravar('esocial_eventos/adm', evento)
  // Acceptance goes through aceitarEvento because it has to leave the accepted matrícula on the
  // record: matriculaNoEsocial is later given nothing but that record, whose own matrícula is by
  // then '77'.
  await naMesaDoServidor(servidor.banco, AMBIENTE_DE_TESTE, mesa =>
    aceitarEvento(mesa, { ...evento, id: 'adm' } as EventoEsocial, { recibo: '1' }),
  )
  await mudar({ matricula: '77' })
  const ficha = await servidor.banco.ler<Funcionario>(`${RAIZ}/funcionarios/renumerada`)
  expect(matriculaNoEsocial(ficha!)).toBe('renumerada')
})

test('retificar a admissão não leva a ela o vínculo que mudou depois', async () => {
  const { admitir, mudar, eventos, enviar } = await pessoa('efetivada', {
    vinculo: 'CLT - Contrato Experiência',
    experienciaDias: 45,
    admissao: ha(60),
  })
  await admitir()
  await mudar({ vinculo: 'CLT - Prazo Indeterminado' })
  await enviar('S-2206')
  const [aceita] = await eventos('S-2200', 'aceito')
  const retificar = { acao: 'retificar', eventoId: aceita!.id }
  const pedirRetificacao = () => pedirAoEsocial<typeof import('../../eventos/servidor/retificar.acao')>(retificar)
  // The change to an open-ended contract was already told by its own S-2206, so it does not count
  // as a difference in the admission.
  await expect(pedirRetificacao()).rejects.toThrow('Nada mudou')
  // Emptying anteriores removes the record's own history of the earlier contract type, and the new
  // CPF gives the correction something to say. The draft must still carry tpContr '2', the type
  // the person was admitted with, and not the current one.
  await gravar('funcionarios/efetivada', { anteriores: [], cpf: '111.444.777-35' })
  await pedirRetificacao()
  expect(await eventos('S-2200', 'rascunho')).toMatchObject([{ entrada: { contrato: { tpContr: '2' } } }])
})

test('o vínculo que mudou vai ao governo no dia de que vale, também desfeito, e com a admissão ainda por aceitar', async () => {
  const experiencia = { vinculo: 'CLT - Contrato Experiência', experienciaDias: 45, admissao: ha(60) }
  const { admitir, mudar, eventos } = await pessoa('de-antes', experiencia)
  const efetivar = { vinculo: 'CLT - Prazo Indeterminado', valeDesde: ha(16) }
  await admitir()
  await mudar(aumento(230_000))
  await mudar(efetivar)
  const porDia = async () =>
    (await eventos('S-2206', 'rascunho'))
      .map(({ entrada = {} }) => [entrada.dtAlteracao, (entrada.contrato as ContratoDaEntrada).tpContr])
      .sort()
  // The raise of ha(5) was drafted first, but the contract change holds from ha(16), so it reaches
  // both: the later event must also say tpContr '1'. Once the change is undone from the same day,
  // the event of ha(16) goes away and the one of ha(5) returns to '2'.
  expect(await porDia()).toEqual([
    [ha(16), '1'],
    [ha(5), '1'],
  ])
  await mudar({ vinculo: experiencia.vinculo, valeDesde: ha(16) })
  expect(await porDia()).toEqual([[ha(5), '2']])

  const outra = await pessoa('por-admitir', experiencia)
  await outra.mudar(efetivar)
  // With the admission not yet requested, the contract change produces nothing. It is not lost:
  // the S-2200 goes out with the original type '2', and the change to '1' then follows, dated
  // ha(16).
  expect(await outra.eventos('S-2206')).toEqual([])
  await outra.gerar('S-2200')
  await outra.enviar('S-2200')
  expect(await outra.eventos('S-2200')).toMatchObject([{ entrada: { contrato: { tpContr: '2' } } }])
  expect(await outra.eventos('S-2206')).toMatchObject([
    { entrada: { dtAlteracao: ha(16), contrato: { tpContr: '1' } } },
  ])
})

test('o aumento de antes da transferência, registrado depois de o destino admitir, vale no destino desde a chegada', async () => {
  const transferencia = {
    tpAdmissao: '2',
    cnpjAnterior: '11444777000161',
    matriculaAnterior: 'vinda',
    dtTransf: ha(20),
  }
  const vinda = { transferenciaId: 't', esocial: { ...fichaPronta().esocial, transferencia } }
  const { admitir, mudar, eventos } = await pessoa('vinda', vinda)
  await admitir()
  // The raise is from ha(25), five days before the person arrived at this employer on ha(20). An
  // event there cannot predate the arrival, so dtAlteracao becomes ha(20).
  await mudar(aumento(230_000, 'tarde', ha(25)))
  expect(await eventos('S-2206')).toMatchObject([
    { situacao: 'rascunho', entrada: { dtAlteracao: ha(20), contrato: { salarioCentavos: 230_000 } } },
  ])
  await mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
  expect(await eventos('S-2206', 'rascunho')).toEqual([])
})

test('o aumento registrado tarde retifica também a alteração que o governo aceitou depois do dia dele', async () => {
  const { admitir, mudar, eventos, enviar } = await pessoa('atrasada')
  await admitir()
  // This change is dated today and is accepted with the old salary. An S-2206 carries the state of
  // the contract on its day, so a raise recorded afterwards for ha(5) makes today's event wrong
  // too: it is corrected to hold both the new salary and dtBase 5.
  await mudar({ esocial: { dtBase: 5 } })
  await enviar('S-2206')
  await mudar(aumento(230_000))
  const salarioCentavos = 230_000
  const porDia = (await eventos('S-2206', 'rascunho')).sort((a, b) =>
    compararTexto(a.entrada?.dtAlteracao ?? '', b.entrada?.dtAlteracao ?? ''),
  )
  expect(porDia).toMatchObject([
    { operacao: 'original', entrada: { dtAlteracao: ha(5), contrato: { salarioCentavos } } },
    { operacao: 'retificacao', entrada: { dtAlteracao: ha(0), contrato: { salarioCentavos, dtBase: 5 } } },
  ])
})

test('o salário com que a pessoa entrou, corrigido sem data, chega à admissão que o governo já tem', async () => {
  const errada = await pessoa('errada')
  await errada.admitir()
  await errada.mudar({ esocial: { dtBase: 5 } })
  await errada.enviar('S-2206')
  // There is no vigência with this salary, so it is not a raise but a correction of what held from
  // the beginning. It reaches the admission and also the later S-2206 that repeated the wrong
  // amount; restoring 212_540 withdraws both drafts.
  await errada.mudar({ salarioCentavos: 230_000 })
  const corrigido = { operacao: 'retificacao', entrada: { contrato: { salarioCentavos: 230_000 } } }
  expect(await errada.eventos('S-2200', 'rascunho')).toMatchObject([corrigido])
  expect(await errada.eventos('S-2206', 'rascunho')).toMatchObject([corrigido])
  await errada.mudar({ salarioCentavos: 212_540 })
  expect([...(await errada.eventos('S-2200', 'rascunho')), ...(await errada.eventos('S-2206', 'rascunho'))]).toEqual([])

  // Corrigir também o dia não leva a correção do salário com ele: vai uma, e depois a outra.
  const trocada = await pessoa('errada-em-tudo')
  await trocada.admitir()
  await trocada.mudar({ salarioCentavos: 230_000, admissao: ha(399) })
  const doDia = { acao: 'alterarDataDeAdmissao' as const, empresaId: 'norte', motivo: 'começou no dia seguinte' }
  type AlterarData = typeof import('../../pessoas/contratacao/servidor/alterarDataDeAdmissao.acao')
  await pedirAoEsocial<AlterarData>({ ...doDia, funcionarioId: 'errada-em-tudo' })
  await servidor.gatilhos.esperar()
  await trocada.enviar('S-2200')
  // Version 3 shows that the two corrections went as separate events on top of the admission, one
  // for the salary and one for the day. The accepted result holds both.
  expect(await trocada.eventos('S-2200', 'aceito')).toMatchObject([
    { versao: 3, entrada: { contrato: { dtAdm: ha(399), salarioCentavos: 230_000 } } },
  ])

  const aCaminho = await pessoa('corrigida-a-caminho')
  await aCaminho.gerar('S-2200')
  const resposta = await aCaminho.comOGoverno('S-2200')
  await aCaminho.mudar({ salarioCentavos: 230_000 })
  // The correction waits for the answer: while the admission is in flight there is no accepted
  // event to correct, and the draft appears on acceptance.
  expect(await aCaminho.eventos('S-2200', 'rascunho')).toEqual([])
  await resposta.aceitar()
  expect(await aCaminho.eventos('S-2200', 'rascunho')).toMatchObject([corrigido])

  // O aumento com data não reescreve o começo.
  const aumentada = await pessoa('so-aumentada')
  await aumentada.admitir()
  await aumentada.mudar(aumento(230_000))
  await aumentada.mudar({ salarioCentavos: 212_540, vigenciasContratuais: [] })
  expect(await aumentada.eventos('S-2200')).toHaveLength(1)
})

test('a admissão que se mandou excluir não se retifica, que admitiria outra vez quem não ficou; desistindo disso, sim', async () => {
  const { admitir, mudar, eventos } = await pessoa('por-excluir')
  await admitir()
  const [aceita] = await eventos('S-2200')
  const excluir = { acao: 'excluir', eventoId: aceita!.id, motivo: 'nunca veio' }
  const { eventoId } = await pedirAoEsocial<typeof import('../../eventos/servidor/excluir.acao')>(excluir)
  // With the exclusion pending, the corrected salary must not produce a new S-2200. It is not
  // forgotten either: discarding the exclusion, whose id excluir returned, makes the correction
  // appear without touching the record again.
  await mudar({ salarioCentavos: 230_000 })
  expect(await eventos('S-2200')).toHaveLength(1)
  const descartar = { acao: 'descartar', eventoId, motivo: 'afinal veio' }
  await pedirAoEsocial<typeof import('../../eventos/servidor/descartar.acao')>(descartar)
  await servidor.gatilhos.esperar()
  expect(await eventos('S-2200', 'rascunho')).toMatchObject([{ entrada: { contrato: { salarioCentavos: 230_000 } } }])
})

test('o cargo com que a pessoa entrou, corrigido para um ainda sem CBO, chega à admissão com ele', async () => {
  const { admitir, mudar, eventos } = await pessoa('sem-cbo')
  await admitir()
  await mudar({ cargo: 'Guarda de cais' })
  expect(await eventos('S-2200')).toHaveLength(1)
  await gravar('config/dp', { cargos: [...CARGOS_COM_CBO, { nome: 'Guarda de cais', cbo: '5173-30' }] })
  // Restores the shared job list even if an assertion below fails; otherwise the extra job would
  // remain for the tests that follow.
  onTestFinished(() => gravar('config/dp', { cargos: CARGOS_COM_CBO }))
  // The correction was held back because the new job had no CBO. Adding it to the settings does
  // not touch the person's record, so the pending work is retried explicitly.
  await tentarDeNovo(servidor.banco, AMBIENTE_DE_TESTE)
  expect(await eventos('S-2200', 'rascunho')).toMatchObject([{ entrada: { contrato: { nmCargo: 'Guarda de cais' } } }])
})

test('o salário de sempre corrige-se na admissão ainda que com ele se corrija uma mudança com data', async () => {
  const { admitir, mudar, eventos } = await pessoa('duas-correcoes')
  await admitir()
  const jornada = (qtdHrsSem: number): Partial<Funcionario> => ({
    esocial: { jornada: { ...fichaPronta().esocial?.jornada, qtdHrsSem } },
    vigenciasContratuais: [
      {
        aPartirDe: ha(5),
        em: 'um',
        motivo: 'jornada',
        antes: fichaPronta().esocial!,
        muda: { jornada: { qtdHrsSem } },
      },
    ],
  })
  await mudar(jornada(40))
  // One write mixes two kinds of correction: the working hours belong to the dated entry of ha(5),
  // which keeps the same em, and the salary has no date. The salary must still reach the admission
  // and not be taken as part of the dated change.
  await mudar({ ...jornada(36), salarioCentavos: 230_000 })
  expect(await eventos('S-2200', 'rascunho')).toMatchObject([{ entrada: { contrato: { salarioCentavos: 230_000 } } }])
})

test('a jornada que faltava na ficha, ou o aumento que se desfez, não reescrevem as alterações de antes', async () => {
  const { admitir, mudar, eventos, enviar } = await pessoa('ja-contada')
  const escala = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', inicio: ha(400) }
  await gravar('escalas/ja-contada', { ...escala, funcionarioId: 'ja-contada', status: 'Ativo' })
  // The record has no working hours of its own while the admission and the first raise are sent;
  // the 12x36 schedule saved above is in place for them. Filling in the hours afterwards must not
  // be read as a change to what was already told.
  await mudar({ esocial: { jornada: null } })
  await admitir()
  const [primeiro, segundo] = [aumento(230_000, 'um', ha(20)), aumento(240_000, 'dois')]
  await mudar(primeiro)
  await enviar('S-2206')
  await mudar({ esocial: { jornada: { ...fichaPronta().esocial?.jornada, dscJorn: 'De noite', horNoturno: true } } })
  expect(await eventos('S-2206', 'rascunho')).toEqual([])
  await mudar({
    ...segundo,
    vigenciasContratuais: [...primeiro.vigenciasContratuais!, ...segundo.vigenciasContratuais!],
  })
  // Goes back to the first raise alone, undoing the second before it was sent. The event accepted
  // for ha(20) still agrees with the record, so no draft may remain.
  await mudar(primeiro)
  expect(await eventos('S-2206', 'rascunho')).toEqual([])
})

test('descartada a admissão que o governo já tem, o que esperava por ela segue sozinho', async () => {
  const { gerar, eventos } = await pessoa('ja-admitida')
  await gerar('S-2200')
  const [admissao] = await eventos('S-2200')
  const referencia = { funcionarioId: 'ja-admitida' }
  const espera = { codigo: 'S-2205', ambiente: 'falso', empresaId: 'norte', referencia, dependeDe: [admissao!.id] }
  // The waiting event is written by hand with the admission in dependeDe. The final check just
  // requires that it stopped waiting, whatever situation it reached next.
  await gravar('esocial_eventos/espera', { ...espera, situacao: 'aguardando_dependencia' })
  const motivo = 'o governo já a tem'
  await pedirAoEsocial<typeof import('../../eventos/servidor/descartar.acao')>({
    acao: 'descartar',
    eventoId: admissao!.id,
    motivo,
  })
  await servidor.gatilhos.esperar()
  expect((await eventos('S-2205'))[0]?.situacao).not.toBe('aguardando_dependencia')
})
