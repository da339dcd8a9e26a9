import { bancoDeDados, horaDoServidor, novoLote, tirarDaLista, unirNaLista } from '@nuvem/cliente/banco'
import { semIndefinidos } from '@/data/gravacao/dados'
import { gravarEmLote, juntarItem } from '@/data/gravacao/lote'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { type PosicaoDoAparelho, type PosicaoSuavizada, pontoArredondado, suavizarPosicao } from '@/data/mapa/posicao'
import { afinarTrilha } from '../baseamento/pontoBase'
import type { ExecucaoRonda, PassagemRonda, PosicaoDaRonda } from '../tipos'

const EXECUCOES = 'rondas_execucoes'

/**
 * Recusa-se quando já existe: dois telefones não começam a mesma volta. A de quem foi rendido acaba no minuto em que esta começa,
 * e só se esta começar.
 */
export function comecarExecucao({ id, ...dados }: ExecucaoRonda, rendidaId?: string): Promise<unknown> {
  const lote = novoLote(bancoDeDados)
  lote.criar(docDoAmbiente(EXECUCOES, id), { ...semIndefinidos(dados), criadoEm: horaDoServidor() })
  if (rendidaId) juntarItem(lote, item(rendidaId, { status: 'concluida', finalizadaEm: dados.iniciadaEm }))
  return lote.confirmar()
}

type Campos = { [C in keyof ExecucaoRonda]?: ExecucaoRonda[C] | ReturnType<typeof unirNaLista> }

const item = (id: string, data: Campos) => ({ name: EXECUCOES, id, data, atualizar: true, semLog: true })

/** Só os campos que mudaram. */
export const mudarVolta = (id: string, ...partes: Campos[]): Promise<void> =>
  gravarEmLote(partes.map(campos => item(id, campos)))

/** Só esta passagem vai: a que o servidor recusar não leva as outras. */
export const comPassagem = (passagem: PassagemRonda): Campos => ({ passagens: unirNaLista(passagem) })

/** A passagem com a foto toma o lugar da que estava sem ela. */
export const trocarPassagem = (id: string, antes: PassagemRonda, agora: PassagemRonda, resto: Campos): Promise<void> =>
  gravarEmLote([item(id, { ...resto, passagens: unirNaLista(agora) }), item(id, { passagens: tirarDaLista(antes) })])

/**
 * A leitura nova vai sozinha; quando a trilha enche e rareia, também as que saem. Só se mexe nas deste telefone: as de outro que
 * esteja na mesma ronda podem ainda nem ter chegado aqui.
 */
export function comPosicao(
  { trilha, ultimaPosicao }: Pick<ExecucaoRonda, 'trilha' | 'ultimaPosicao'>,
  posicao: PosicaoDoAparelho,
  em: string,
  aparelho: string,
): Campos[] {
  const leitura: PosicaoDaRonda = {
    ...pontoArredondado(posicao),
    em,
    precisaoM: posicao.precisaoM,
    origem: 'tela',
    aparelho,
  }
  const daqui = (lida: PosicaoDaRonda) => (lida.aparelho ?? aparelho) === aparelho
  const anterior = ultimaPosicao && daqui(ultimaPosicao) ? ultimaPosicao : null
  const suave = suavizarPosicao(anterior as PosicaoSuavizada | null, leitura) ?? leitura
  const { leitura: _, foraSeguidas: __, ...media } = suave as PosicaoSuavizada
  const campos = { ultimaPosicao: { ...media, ...pontoArredondado(media), origem: 'tela', aparelho } }
  const minhas = trilha.filter(daqui)
  const afinada = afinarTrilha(minhas, [leitura])
  if (!afinada.includes(leitura)) return [campos]
  const [eram, ficam] = [new Set(minhas), new Set(afinada)]
  const saem = minhas.filter(lida => !ficam.has(lida))
  const entram = afinada.filter(lida => !eram.has(lida))
  return [{ ...campos, trilha: unirNaLista(...entram) }, ...(saem.length ? [{ trilha: tirarDaLista(...saem) }] : [])]
}
