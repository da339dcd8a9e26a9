/*
 * Undoes a batch, either of external presence or of imported punches, one person at a time and
 * sparing the months already closed. The batch is first marked as undone, then the people are
 * found from the stored data and handled in id order until they or the time run out. The progress
 * is saved on the batch itself, and a later call reads it to go on after the last person finished.
 * Closed months that kept something come back as notices, and those prevent the undoing from being
 * recorded as whole.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { APAGAR } from '@/cadastro/servidor/fichas'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { acertarAlarmes } from '@/escalas/agenda/servidor/acertarAlarmes'
import { agruparTurnos } from '@/escalas/batidas/turnosDeBatidas'
import type { Lotacao, RegistroExterno } from '@/escalas/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { corrigeOPonto } from '../../frequencia/acessoDaFrequencia'
import type { Ponto } from '../../tipos'
import { soVeOsSeusLotes } from '../acessoDosLotes'
import { PLANTAO_MAIS_LONGO_MIN } from '../importar/tiposDasBatidas'
import { NOMES_DOS_LOTES, resumoDoLote } from '../resumoDoLote'
import type { LoteDePonto, LoteDesfeito } from '../tipos'
import { lerMesesFechados, motivo, PRAZO_DO_PEDIDO_MS } from './comum'

const AVISOS_GUARDADOS = 50

/**
 * lote is the copy read when the request began, so the marking done later in the same request does
 * not show in its desfeito.
 */
interface Obra extends Contexto {
  raiz: string
  lote: LoteDePonto
}

/** O que tirar de uma pessoa. */
interface Dela {
  t: Transacao
  /**
   * Filter on funcionarioId; devolverAlarmes also takes the person's id from its third position.
   */
  dela: Filtro
  fechados: Mes[]
}

/**
 * Cuts a period to one month by taking the later start and the earlier end, since ISO dates sort
 * as text. From 2025-04-28 to 2025-05-04, month 2025-05 gives 1 to 4 May; month 2025-06 would
 * start after it ends and gives an empty list. The copy keeps loteId, so what stays can still be
 * found as part of the batch.
 */
function trechoNoMes(periodo: RegistroExterno, mes: Mes): RegistroExterno[] {
  const inicio = [periodo.inicio, `${mes}-01`].sort()[1]!
  const fim = [periodo.fim, ultimoDiaDoMes(mes)].sort()[0]!
  return inicio <= fim ? [{ ...periodo, inicio, fim }] : []
}

async function tirarPeriodos({ t, dela, fechados }: Dela, { raiz, lote }: Obra): Promise<Mes[]> {
  const ficaram: Mes[] = []
  for (const { id, registroExterno = [] } of await t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [dela] })) {
    const doLote = registroExterno.filter(periodo => periodo.loteId === lote.id)
    if (!doLote.length) continue
    const pagos = doLote.flatMap(periodo => fechados.flatMap(mes => trechoNoMes(periodo, mes)))
    // Periods of other batches remain untouched, and those of this one are replaced by their
    // pieces in closed months. The includes works by identity, as doLote holds the very objects of
    // registroExterno.
    t.atualizar(`${raiz}/escalas/${id}`, {
      registroExterno: [...registroExterno.filter(p => !doLote.includes(p)), ...pagos],
    })
    // The same month can repeat here, for instance with two postings; the caller removes the
    // duplicates.
    ficaram.push(...pagos.map(({ inicio }) => inicio.slice(0, 7)))
  }
  return ficaram
}

/** Uma de cada dia: qualquer uma prova que a pessoa veio. */
const provasDosDias = (batidas: readonly Ponto[]): Set<string> =>
  new Set(new Map(batidas.map(({ id, data }) => [diaNoFuso(data), id])).values())

async function devolverAlarmes(
  { t, dela }: Dela,
  { raiz, lote: { inicio: de, fim } }: Obra,
  tiradas: ReadonlySet<string>,
) {
  // Punches are read from one day before to one day after, so that shifts crossing midnight at the
  // edges are seen whole, while the period to settle stays that of the batch.
  const emVolta = limitesDoPeriodo({ de: somarDias(de, -1), ate: somarDias(fim, 1) })
  const batidas = await t.buscar(`${raiz}/pontos`, {
    filtros: [dela, ['data', '>=', emVolta.de], ['data', '<=', emVolta.ate]],
  })
  // The punches deleted in this same transaction are filtered out, so the alarms are settled as if
  // they no longer existed, whatever the read returned.
  await acertarAlarmes(t, raiz, {
    quem: [String(dela[2])],
    periodo: { de, ate: fim },
    batidas: batidas.filter(({ id }) => !tiradas.has(id)),
    agora: Date.now(),
  })
}

/**
 * With menosAsProvas it only deletes, leaving one punch per day besides those of closed months.
 * Without it, it deletes the rest, settles the alarms, restores the corrected punches and returns
 * the months where something stayed.
 */
async function tirarBatidas(pessoa: Dela, obra: Obra, menosAsProvas: boolean): Promise<Mes[]> {
  const { t, dela, fechados } = pessoa
  const { raiz, lote } = obra
  const pontos = `${raiz}/pontos` as const
  const batidas = await t.buscar(pontos, { filtros: [dela, ['loteImportacaoId', '==', lote.id]] })
  // A saída do dia 1º foi paga com o mês em que o turno começou.
  const pagos = agruparTurnos(batidas, PLANTAO_MAIS_LONGO_MIN).filter(({ dia }) => fechados.includes(dia.slice(0, 7)))
  // A shift stays or goes as a whole, by the month of its first day. Entry on 30 April at 22:00
  // and exit on 1 May at 06:00 both stay if April is closed, and both go if only May is.
  const ficam = new Set(pagos.flatMap(({ marks }) => marks.map(({ id }) => id)))
  const provas = menosAsProvas ? provasDosDias(batidas) : null
  const tiradas = new Set(batidas.flatMap(({ id }) => (ficam.has(id) || provas?.has(id) ? [] : id)))
  for (const id of tiradas) t.apagar(`${pontos}/${id}`)
  // The first pass ends here because a second one follows, and that one does the remaining work
  // and reports the months.
  if (provas) return []
  await devolverAlarmes(pessoa, obra, tiradas)
  // These punches had their tipo changed by the batch, so they are not deleted: they get the
  // earlier tipo back and lose the mark. Clearing the mark also keeps quemTemAlgoDoLote from
  // finding the person again through them.
  for (const { id, data, metodo, acertadaPor } of await t.buscar(pontos, {
    filtros: [dela, ['acertadaPor.loteId', '==', lote.id]],
  }))
    if (metodo === 'importado' && !fechados.includes(diaNoFuso(data).slice(0, 7)))
      t.atualizar(`${pontos}/${id}`, { tipo: acertadaPor!.antes, acertadaPor: APAGAR })
  return pagos.map(({ dia }) => dia.slice(0, 7))
}

/**
 * Only existence matters, hence the limit of 1. The extra day on each side takes in cover next to
 * the edges of the batch.
 */
async function cobreAlguem({ banco, raiz, lote: { inicio, fim } }: Obra, dela: Filtro): Promise<boolean> {
  const noPeriodo: Filtro[] = [
    ['data', '>=', somarDias(inicio, -1)],
    ['data', '<=', somarDias(fim, 1)],
  ]
  return (await banco.buscar(`${raiz}/extras`, { filtros: [dela, ...noPeriodo], limite: 1 })).length > 0
}

/** Tira de uma pessoa o que o lote lhe deu fora dos meses fechados; devolve aqueles em que algo ficou. */
async function tirarDaPessoa(funcionarioId: string, ficha: Funcionario | undefined, obra: Obra): Promise<Mes[]> {
  const { banco, raiz, lote } = obra
  const dela: Filtro = ['funcionarioId', '==', funcionarioId]
  // The closed months are read again in each transaction, so a retry decides with the current ones
  // and not with those of an earlier pass.
  const numaTransacao = (comQue: Banco, tirar: (dela: Dela) => Promise<Mes[]>) =>
    comQue.transacao(async t => tirar({ t, dela, fechados: (await lerMesesFechados(t, raiz, lote))(ficha) }))
  // External periods sit inside the postings and are few writes, so one transaction with the
  // triggers on is enough.
  if (lote.tipo === 'externo') return numaTransacao(banco, oQue => tirarPeriodos(oQue, obra))

  // São às centenas de milhares, e o mês está aberto: delas, os gatilhos só têm de rever as diárias de quem cobriu alguém, e para
  // isso basta uma de cada dia. Sai por último: se isto parar no meio, é por ela que se volta a achar a pessoa.
  const calado = banco.semGatilhos()
  if (!(await cobreAlguem(obra, dela))) return numaTransacao(calado, oQue => tirarBatidas(oQue, obra, false))
  // With four punches on an open day, this pass deletes three without triggers and the next
  // deletes the last one with them.
  await numaTransacao(calado, oQue => tirarBatidas(oQue, obra, true))
  return numaTransacao(banco, oQue => tirarBatidas(oQue, obra, false))
}

/** Pelo que está gravado, e não pela lista do lote: fichas se juntam, e os períodos seguem a pessoa a novas lotações. */
async function quemTemAlgoDoLote({ banco, raiz, lote: { id, tipo, desfeito } }: Obra): Promise<string[]> {
  const pessoas = new Set<string>()
  // De quem o DP já apagou as batidas deste lote, ficam as que ele acertou.
  const buscas: Filtro[][] =
    tipo === 'importacao' ? [[['loteImportacaoId', '==', id]], [['acertadaPor.loteId', '==', id]]] : [[]]
  // An external batch is searched with no filter, reading the postings page by page, because
  // loteId sits inside a list of periods and is compared in code.
  for (const filtros of buscas)
    for await (const pagina of banco.paginas<Lotacao>(`${raiz}/${tipo === 'externo' ? 'escalas' : 'pontos'}`, {
      filtros,
    }))
      for (const { funcionarioId, registroExterno } of pagina)
        if (tipo === 'importacao' || registroExterno?.some(({ loteId }) => loteId === id)) pessoas.add(funcionarioId)
  const ultima = desfeito?.parouEm?.ultima ?? ''
  // The comparison and the sort both order by text, which is what makes ultima a valid place to
  // resume from. It is strict, so the last person finished is not repeated.
  return [...pessoas].filter(pessoa => pessoa > ultima).sort()
}

/**
 * parouEm is there from the start, so a request that dies right after the marking can be resumed.
 * The mark and its entry in the trail go in the same write.
 */
async function marcarComoDesfeito({ banco, ator, raiz, lote }: Obra, motivo: string, faltam: number) {
  const desfeito: LoteDesfeito = {
    porUid: ator.uid,
    porNome: ator.nome,
    em: agoraEmISO(),
    motivo,
    inteiro: false,
    avisos: [],
    parouEm: { ultima: '', faltam },
  }
  const marca = banco.lote().atualizar(`${raiz}/pontos_lotes/${lote.id}`, { desfeito })
  const alvo = NOMES_DOS_LOTES[lote.tipo]
  const resumo = `${resumoDoLote(lote)}: desfeito`
  anotarAcaoNaTrilha(marca, ator, { colecao: 'pontos_lotes', docId: lote.id, alvo, resumo })
  await banco.escrever(marca)
  return desfeito
}

/**
 * With 10 people and 3 done, it stores the third id and 7 remaining; with none done, it keeps the
 * earlier ultima. When nobody remains, parouEm disappears and inteiro is true only without
 * notices. A batch that ended with notices can therefore be undone again from the beginning, for
 * instance after a month reopens.
 */
function comOAndamento(
  { parouEm, ...desfeito }: LoteDesfeito,
  novos: readonly string[],
  pessoas: readonly string[],
  feitas: number,
): LoteDesfeito {
  const avisos = [...desfeito.avisos, ...novos].slice(0, AVISOS_GUARDADOS)
  const faltam = pessoas.length - feitas
  if (!faltam) return { ...desfeito, avisos, inteiro: !avisos.length }
  return { ...desfeito, avisos, parouEm: { ultima: pessoas[feitas - 1] ?? parouEm?.ultima ?? '', faltam } }
}

/**
 * Marca antes de tirar, para que uma gravação ainda em curso pare. Um lote grande desfaz-se em vários pedidos, e o que parou no
 * meio segue de onde ia quando se chama de novo.
 */
export default funcao({
  entrada: z.object({ loteId: umId, motivo }),
  quem: corrigeOPonto,
  async executar({ loteId, motivo }, contexto): Promise<{ avisos: string[]; feitas: number; faltam: number }> {
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    const caminho = `${raiz}/pontos_lotes/${loteId}` as const
    const lote = await banco.ler(caminho)
    // Someone else's batch gets the same answer as one that does not exist, so its existence is
    // not revealed.
    if (!lote || (soVeOsSeusLotes(ator) && lote.porUid !== ator.uid))
      throw new ErroDaNuvem('not-found', 'Não achei este lote.')
    if (lote.desfeito?.inteiro) return { avisos: [], feitas: 0, faltam: 0 }
    const obra = { ...contexto, raiz, lote }
    const aoPedir = await quemTemAlgoDoLote(obra)
    await conferirLimites(contexto, { pessoa: aoPedir })
    // Resuming keeps the author, reason and notices of the first request; the motivo sent now is
    // used only when a new marking is made.
    const segue = lote.desfeito?.parouEm && lote.desfeito
    const desfeito = segue ?? (await marcarComoDesfeito(obra, motivo, aoPedir.length))

    // After a new marking the people are searched again, because a recording in progress may have
    // reached others between the first search and the mark.
    const pessoas = segue ? aoPedir : await quemTemAlgoDoLote(obra)
    const avisos: string[] = []
    const prazo = Date.now() + PRAZO_DO_PEDIDO_MS
    let feitas = 0
    try {
      // The first person is handled whatever the time, so each call can advance. The deadline is
      // checked between people and does not interrupt one already started.
      while (feitas < pessoas.length && (!feitas || Date.now() < prazo)) {
        const funcionarioId = pessoas[feitas]!
        const ficha = (await banco.ler(`${raiz}/funcionarios/${funcionarioId}`)) ?? undefined
        // The Set gives one notice per month, even if several postings or shifts stayed in it.
        for (const mes of new Set(await tirarDaPessoa(funcionarioId, ficha, obra)))
          avisos.push(
            `${ficha?.nome ?? funcionarioId}: a folha de ${mesBr(mes)} está fechada, e esse mês ficou como estava`,
          )
        feitas++
      }
    } finally {
      // Runs on failure too. feitas grows only after a person is finished, so the one that failed
      // is the first of the next call. The stored notices stop at 50, while the answer carries all
      // those of this request.
      await banco.atualizar(caminho, { desfeito: comOAndamento(desfeito, avisos, pessoas, feitas) })
    }
    return { avisos, feitas, faltam: pessoas.length - feitas }
  },
})
