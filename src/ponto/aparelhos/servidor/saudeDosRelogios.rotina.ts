/*
 * Runs every fifteen minutes per environment, judging each time clock again and opening, following
 * or closing its stoppage record. One read of the punches serves all the clocks; each is then
 * judged in turn from its previous health, its punches and the last signal of its tablets. The
 * resulting writes gather in one batch. Notices go out only after that batch is written, because
 * the notice step reads the stoppage back from the database. An error with one clock is held until
 * the end, so the others still get their turn.
 */
import type { Banco, Lote } from '@nuvem/servidor/banco'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { DispositivoPareado, Ponto } from '../../tipos'
import { ehRelogioDePonto, estaAtivo } from '../dispositivo'
import { avaliarRelogio, MEMORIA_MS, SEMANA_EM_HORAS } from '../saude/avaliarRelogio'
import { O_QUE_FAZER, resumoDasFalhas, type SaudeDoRelogio } from '../saude/saude'
import {
  type ContagemDeFalhas,
  type FalhasDoRelogio,
  falhasContadas,
  indiceDaHora,
  MS_POR_HORA,
} from '../telemetria/falhas'
import { MS_POR_DIA } from '../tempo'
import { avisarACentral } from './avisarACentral'
import { horasSemNinguem } from './horasSemNinguem'
import { relogioQueParou, ultimoSinalDosTablets } from './relogioQueParou'

/** A batida feita sem rede chega depois, com a hora em que foi feita. */
const ATRASO_DAS_BATIDAS_MS = 2 * MS_POR_DIA

/** As que chegaram depois daquela sequência, de quando quer que sejam; as feitas desde `desdeMs`, se a história já não o diz. */
async function* batidasNovas(banco: Banco, colecao: string, sequencia: number, desdeMs: number) {
  // Null has two sources: a clock with no stored sequence, which counts as -1, or a history that
  // no longer reaches back that far. Both fall to the paged query by punch date.
  const mudadas = sequencia < 0 ? null : await banco.mudadosDesde<Ponto>(colecao, sequencia)
  if (mudadas) yield mudadas.gravados
  else yield* banco.paginas<Ponto>(colecao, { filtros: [['data', '>=', new Date(desdeMs).toISOString()]] })
}

/** O que falta ler para conferir todos: basta um relógio novo para se lerem as semanas de que ele precisa. */
async function lerAsBatidas(
  banco: Banco,
  raiz: string,
  anteriores: readonly (SaudeDoRelogio | undefined)[],
  agora: number,
) {
  const colecao = `${raiz}/pontos` as const
  // The clock that is furthest behind decides for the whole group: stored sequences 120 and 118
  // give 118, and a single clock without health gives -1. An empty list would give Infinity, so
  // the caller leaves before this when there are no clocks.
  const lidasAte = Math.min(...anteriores.map(anterior => anterior?.sequencia ?? -1))
  const conferidoAte = Math.min(...anteriores.map(anterior => anterior?.avaliadoEmMs ?? 0))
  // If the oldest evaluation was 15 minutes ago, reading starts two days before that evaluation,
  // unless the memory window starts later. A new clock counts as evaluated at 0, so the memory
  // window alone sets the start.
  const desdeMs = Math.max(agora - MEMORIA_MS, conferidoAte - ATRASO_DAS_BATIDAS_MS)

  // Antes de ler: o que chegar no meio lê-se outra vez, e nunca se perde.
  const sequencia = await banco.sequencia(colecao)
  // Punch times by device id, in order of reading and not of time, so nobody may take the first or
  // last entry as the earliest or latest.
  const porRelogio = new Map<string, number[]>()
  for await (const pagina of batidasNovas(banco, colecao, lidasAte, desdeMs))
    for (const { dispositivoId, data } of pagina) {
      // A punch without a device id says nothing about the health of a clock.
      if (!dispositivoId) continue
      if (!porRelogio.has(dispositivoId)) porRelogio.set(dispositivoId, [])
      porRelogio.get(dispositivoId)!.push(Date.parse(data))
    }
  return { sequencia, porRelogio }
}

/**
 * Adds up the hourly failure records from the hour that contains `desdeMs`. That hour counts
 * whole: a stop 40 minutes into an hour also brings in the failures of its first 40 minutes.
 */
async function falhasDesde(banco: Banco, raiz: string, dispositivoId: string, desdeMs: number) {
  const horas = await banco.buscar<FalhasDoRelogio>(`${raiz}/relogios_falhas`, {
    filtros: [
      ['dispositivoId', '==', dispositivoId],
      ['horaIndice', '>=', indiceDaHora(desdeMs)],
    ],
  })
  const soma: ContagemDeFalhas = {}
  for (const [etapa, vezes] of horas.flatMap(({ contagem }) => falhasContadas(contagem)))
    soma[etapa] = (soma[etapa] ?? 0) + vezes
  return soma
}

/**
 * What `conferir` hands to `mudancaDaParada`: the health before and after this check, with the
 * punches that led from one to the other. `anterior` is undefined on the first check of a clock.
 */
interface RelogioConferido {
  relogio: DispositivoPareado
  anterior: SaudeDoRelogio | undefined
  saude: Required<SaudeDoRelogio>
  batidas: readonly number[]
}

/** O que a conferência muda na parada do relógio: abre, acompanha ou fecha. Nulo quando ele vai bem. */
async function mudancaDaParada(banco: Banco, raiz: string, { relogio, anterior, saude, batidas }: RelogioConferido) {
  // The new health may have no episode while the previous one does; that is the case of a stoppage
  // to be closed, so its id comes from `anterior`.
  const { episodio, avaliadoEmMs: agora } = saude
  const parada = episodio ?? anterior?.episodio
  if (!parada) return null
  const desdeMs = parada.desdeMs ?? agora
  const comum = { id: parada.id, falhas: await falhasDesde(banco, raiz, relogio.id, desdeMs) }
  // Tested before the return to work, so a clock that was switched off closes with that reason and
  // gets no `voltouEmMs`.
  if (!saude.ativo) return { ...comum, fechadoEmMs: agora, motivoFechamento: 'desativado' }
  if (!episodio) {
    // Finds the earliest punch after the stop. Stopped at 10:00 with punches at 09:50, 10:40 and
    // 10:20, it gives 10:20; with none after the stop, it gives the time of this check.
    const voltouEmMs = batidas.reduce((volta, ms) => (ms > desdeMs && ms < volta ? ms : volta), agora)
    return { ...comum, fechadoEmMs: agora, voltouEmMs }
  }
  // For a stoppage already open, only the current type and the failure sums change. The record is
  // merged, so the type and time it opened with stay as they were.
  if (anterior?.episodio) return { ...comum, tipoAtual: episodio.tipo }
  // Only the opening writes the clock's descriptive fields. The fields listed after the spread win
  // over any of the same name in it.
  return {
    ...comum,
    ...(await relogioQueParou(banco, raiz, relogio)),
    tipo: episodio.tipo,
    tipoAtual: episodio.tipo,
    desdeMs,
    abertoEmMs: agora,
  }
}

/**
 * Sends the notice of a stoppage and marks the record with the result. The mark in `avisoAbertura`
 * is what makes later runs skip it.
 */
async function avisarUmaVez(
  meios: Meios,
  ambiente: string,
  id: string,
  { postoId }: DispositivoPareado,
): Promise<void> {
  const caminho = `orgs/${ambiente}/relogios_episodios/${id}` as const
  const parada = await meios.banco.ler(caminho)
  if (!parada || parada.avisoAbertura) return
  const { dispositivoNome, onde, desdeMs, tipo, falhas } = parada
  const oQueHouve = `O relógio "${dispositivoNome}"${onde ? ` (${onde})` : ''} está sem batidas desde ${dataHoraBrAs(desdeMs)}.`
  // The key comes from the stoppage id, so another attempt for the same stoppage carries the same
  // key.
  const aviso = {
    ambiente,
    aviso: 'operacoes.relogio-parado' as const,
    chave: `relogio-parado/${id}`,
    carta: {
      assunto: `Relógio de ponto parado: ${dispositivoNome}`,
      texto: [oQueHouve, O_QUE_FAZER[tipo], resumoDasFalhas(falhas)].filter(Boolean).join('\n\n'),
    },
  }
  const posto = postoId ? await meios.banco.ler(`orgs/${ambiente}/postos/${postoId}`) : null
  const avisoAbertura = await avisarACentral(meios, aviso, posto)
  // Written after the sending: if that throws, the record stays unmarked and the next run tries
  // again while the clock is still stopped.
  await meios.banco.atualizar(caminho, { avisoAbertura })
}

/** De um relógio removido só fica a história: a parada dele se fecha, e a saúde some. */
function esquecer(lote: Lote, raiz: string, { id, episodio }: SaudeDoRelogio, agora: number): void {
  lote.apagar(`${raiz}/relogios_saude/${id}`)
  if (episodio)
    lote.mesclar(`${raiz}/relogios_episodios/${episodio.id}`, { fechadoEmMs: agora, motivoFechamento: 'desativado' })
}

export default rotinaPorAmbiente({
  quando: '*/15 * * * *',
  // Do relógio removido ainda se fecha a parada.
  ondeHaTrabalho: () => [{ colecao: 'dispositivos' }, { colecao: 'relogios_saude' }],
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const agora = Date.now()
    const relogios = mapaPorId((await banco.buscar(`${raiz}/dispositivos`)).filter(ehRelogioDePonto))
    const anteriores = mapaPorId(await banco.buscar(`${raiz}/relogios_saude`))
    const lote = banco.lote()
    // Comes before the exit for an environment without clocks, so removing the last clock still
    // closes its stoppage.
    for (const saude of anteriores.values()) if (!relogios.has(saude.id)) esquecer(lote, raiz, saude, agora)
    if (!relogios.size) return banco.escrever(lote)

    // Built from the present clocks, so a new one enters as undefined and forces the wider read,
    // while a removed one no longer holds the sequence back.
    const daqui = [...relogios.keys()].map(id => anteriores.get(id))
    const { sequencia, porRelogio } = await lerAsBatidas(banco, raiz, daqui, agora)
    const tablets = agruparPor(
      await banco.buscar(`${raiz}/aparelhos`, { filtros: [['dispositivoTipo', '==', 'ponto']] }),
      ({ dispositivoPareadoId }) => dispositivoPareadoId,
    )
    const parados: [paradaId: string, relogio: DispositivoPareado][] = []
    const conferir = async (id: string, relogio: DispositivoPareado) => {
      const anterior = anteriores.get(id)
      // Punches the previous evaluation set aside in `adiantadas` are joined to the new ones,
      // since the read by sequence may not bring them again.
      const batidas = [...(anterior?.adiantadas ?? []), ...(porRelogio.get(id) ?? [])]
      const ultimoSinalMs = ultimoSinalDosTablets(tablets.get(id))
      const conferencia = { id, ativo: estaAtivo(relogio), anterior, batidas, sequencia, ultimoSinalMs }
      let saude = avaliarRelogio(conferencia, agora)
      // The hours with nobody due are looked up only when a stoppage is about to open. The second
      // evaluation uses them and may reach another answer, so everything below must use the
      // reassigned `saude`.
      if (saude.episodio && !anterior?.episodio) {
        const aConferir = { deMs: agora - SEMANA_EM_HORAS * MS_POR_HORA, ateMs: agora }
        const semNinguem = await horasSemNinguem(banco, ambiente, relogio, aConferir)
        saude = avaliarRelogio({ ...conferencia, semNinguem }, agora)
      }
      const parada = await mudancaDaParada(banco, raiz, { relogio, anterior, saude, batidas })
      lote.gravar(`${raiz}/relogios_saude/${id}`, saude)
      if (parada) lote.mesclar(`${raiz}/relogios_episodios/${parada.id}`, parada)
      // Stoppages already open are listed too, which gives a notice that failed in an earlier run
      // another chance.
      if (saude.episodio) parados.push([saude.episodio.id, relogio])
    }
    // O que não se consegue conferir não cala os outros.
    const erros: unknown[] = []
    const anotar = (erro: unknown) => void erros.push(erro)
    // A clock that fails before its health enters the batch keeps its old sequence, so the next
    // run reads from there again.
    for (const [id, relogio] of relogios) await conferir(id, relogio).catch(anotar)
    await banco.escrever(lote)
    for (const [paradaId, relogio] of parados) await avisarUmaVez(meios, ambiente, paradaId, relogio).catch(anotar)
    // Thrown last, when the batch and the notices have had their turn, so the run still ends in
    // error. Only the first error is passed on.
    if (erros.length) throw erros[0]
  },
})
