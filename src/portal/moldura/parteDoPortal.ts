import { classeDoErro } from '@/sessao/erros/classes'
import type { AcaoDoPortal, RespostaDoPortalMeu } from '../meu/tipos'
import type { FonteDoPortal } from './fonteDoPortal'

const FRESCOR_MS = 2 * 60_000

export interface RespostaGuardada {
  /** Quando chegou; 0 depois de esquecida. */
  em: number
  resposta: RespostaDoPortalMeu
}

/** As respostas desta visita: só na memória, nada fica no aparelho. */
export interface MemoriaDoPortal {
  memoria: Map<string, RespostaGuardada>
  voando: Map<string, Promise<void>>
}

export const memoriaVazia = (): MemoriaDoPortal => ({ memoria: new Map(), voando: new Map() })

export const chaveDaParte = (acao: AcaoDoPortal, mes?: string | null): string => `${acao}|${mes ?? ''}`

export const estaFresca = ({ memoria }: MemoriaDoPortal, chave: string): boolean =>
  Date.now() - (memoria.get(chave)?.em ?? 0) < FRESCOR_MS

async function lerInsistindo(fonte: Pick<FonteDoPortal, 'ler' | 'renovar'>, acao: AcaoDoPortal, mes?: string | null) {
  try {
    return await fonte.ler(acao, mes)
  } catch (erro) {
    if (classeDoErro(erro) !== 'unauthenticated') throw erro
    await fonte.renovar()
    return fonte.ler(acao, mes)
  }
}

/** Duas telas que pedem a mesma parte dividem um pedido só. */
export function pedirParte(
  fonte: Pick<FonteDoPortal, 'ler' | 'renovar'>,
  { memoria, voando }: MemoriaDoPortal,
  acao: AcaoDoPortal,
  mes?: string | null,
): Promise<void> {
  const chave = chaveDaParte(acao, mes)
  const emCurso = voando.get(chave)
  if (emCurso) return emCurso
  // O pedido que foi esquecido no caminho não passa por cima de um mais novo.
  const vale = () => voando.get(chave) === pedido
  const pedido: Promise<void> = lerInsistindo(fonte, acao, mes)
    .then(resposta => {
      if (vale()) memoria.set(chave, { em: Date.now(), resposta })
    })
    .finally(() => {
      if (vale()) voando.delete(chave)
    })
  voando.set(chave, pedido)
  return pedido
}

export function esquecerPartes({ memoria, voando }: MemoriaDoPortal, acoes: readonly AcaoDoPortal[]): void {
  const ehDelas = (chave: string) => acoes.some(acao => chave.startsWith(`${acao}|`))
  for (const [chave, guardada] of memoria) if (ehDelas(chave)) guardada.em = 0
  for (const chave of [...voando.keys()]) if (ehDelas(chave)) voando.delete(chave)
}
