import { tirarDaLista, unirNaLista } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { momentoNoNome } from '@/data/fotos/lerFoto'
import { gravarEmLote } from '@/data/gravacao/lote'
import { assumirRecusa } from '@/data/offline/pendencias'
import { marcaDoAparelho } from '@/shell/aparelho/vinculo'
import { MAXIMO_DE_PONTOS } from './seguirPosicao'
import type { ExecucaoVisita, PontoDaTrilha, VisitaAoPosto } from './tipos'
import { PASTA_DAS_VISITAS } from './visitaPainel'

export type NovaRota = Omit<ExecucaoVisita, 'id' | 'postosIds'>

/** Com as visitas vai como este telefone as tinha lido: o servidor as junta ao que outro da mesma pessoa já gravou. */
export type MudancaDaRota = Partial<ExecucaoVisita> & { visitasLidas?: VisitaAoPosto[] }

/** O que a pessoa faz diz também com que aparelho ela anda, e desde quando. */
export const comEsteAparelho = () => ({ aparelho: marcaDoAparelho(), aparelhoEm: agoraEmISO() })

const item = (id: string, data: object) => ({ name: 'visitas_execucoes', id, data, semLog: true })

export const comecarExecucao = (id: string, execucao: NovaRota): Promise<void> =>
  gravarEmLote([{ ...item(id, { ...execucao, ...comEsteAparelho() }), criar: true }])

/** Só os campos que mudaram: a rota inteira pesa, e grava-se a cada posição. */
export const mudarExecucao = (id: string, campos: MudancaDaRota): Promise<void> =>
  gravarEmLote([{ ...item(id, { ...campos, ...comEsteAparelho() }), atualizar: true }])

/** A pessoa passou a andar com este: os outros deixam de dizer onde ela está. */
export const seguirComEste = (id: string): void => void mudarExecucao(id, {}).catch(assumirRecusa)

/** O ponto novo entra na trilha sem ela ir de novo; os que passam do limite saem pela outra ponta. */
export function escritasDaPosicao(
  { trilha }: Pick<ExecucaoVisita, 'trilha'>,
  ponto: PontoDaTrilha | undefined,
  campos: MudancaDaRota,
): object[] {
  if (!ponto) return [campos]
  const sobram = trilha.slice(0, Math.max(0, trilha.length + 1 - MAXIMO_DE_PONTOS))
  const comPonto = { ...campos, trilha: unirNaLista(ponto) }
  return sobram.length ? [comPonto, { trilha: tirarDaLista(...sobram) }] : [comPonto]
}

export const gravarPosicao = (
  execucao: Pick<ExecucaoVisita, 'id' | 'trilha'>,
  ponto: PontoDaTrilha | undefined,
  campos: MudancaDaRota,
): Promise<void> =>
  gravarEmLote(
    escritasDaPosicao(execucao, ponto, campos).map(escrita => ({ ...item(execucao.id, escrita), atualizar: true })),
  )

interface LugarDaFoto {
  orgId: string
  execId: string
  /** Nulo no que é da rota inteira. */
  postoId: string | null
  /** "o0", "oc", "assinatura", "inicio". */
  passo: string
}

const seguro = (parte: string): string => parte.replace(/[^\w-]/g, '')

/** `numero` conta as fotos da mesma leva, a partir de 1. */
export const caminhoDaFotoDaVisita = ({ orgId, execId, postoId, passo }: LugarDaFoto, numero = 1): string =>
  `orgs/${orgId}/${PASTA_DAS_VISITAS}/${execId}/${seguro(postoId ?? 'painel')}-${passo}-${momentoNoNome()}-${numero}.jpg`
