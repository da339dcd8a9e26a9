import { comoLista } from '@nuvem/comum/valores'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import { arranjoPadrao, lerArranjo } from '../quadro/arranjo/arranjo'
import type { ConfigDoPainel, CoresDoPainel, EscolhaDoCartao, MontagemDoPainel } from '../quadro/tipos'

/** O que se está arrumando, antes de salvar. */
export interface RascunhoDoPainel {
  arranjo: MontagemDoPainel
  /** Falso enquanto o arranjo é o padrão do sistema. */
  montado: boolean
  blocos: readonly EscolhaDoCartao[]
  cores: CoresDoPainel
}

const lerBlocos = (valor: unknown) => comoLista(valor) as readonly EscolhaDoCartao[]
const lerCores = (valor: unknown): CoresDoPainel =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor) ? valor : {}

export function rascunhoDoConfig(config: ConfigDoPainel): RascunhoDoPainel {
  const arranjo = lerArranjo(config.arranjo)
  return {
    arranjo: arranjo ?? arranjoPadrao(config),
    montado: arranjo !== null,
    blocos: lerBlocos(config.blocos),
    cores: lerCores(config.cores),
  }
}

/** As três partes que se guardam, cada uma como vai para o registro. */
export const partesDoRascunho = ({ arranjo, montado, blocos, cores }: RascunhoDoPainel) => ({
  arranjo: montado ? arranjo : null,
  blocos: [...blocos],
  cores,
})

/** O que eu mudei desde a base, sobre o registro que outra pessoa mudou enquanto isso; no que os dois mudaram, vale o meu. */
export function sobreONovo(base: RascunhoDoPainel, meu: RascunhoDoPainel, novo: RascunhoDoPainel): RascunhoDoPainel {
  const { arranjo, ...outras } = juntarEdicoes(partesDoRascunho(base), partesDoRascunho(meu), partesDoRascunho(novo))
  if (arranjo) return { ...outras, arranjo, montado: true }
  return { ...outras, arranjo: meu.montado ? novo.arranjo : meu.arranjo, montado: false }
}

/** A cópia que fica no navegador até se salvar. */
export interface RascunhoGuardado {
  /** O texto do rascunho como estava ao começar. */
  base: string
  em: string
  rascunho: RascunhoDoPainel
}

export const chaveDoRascunho = (orgId: string, uid: string | null | undefined): string =>
  `painelInicial:rascunho:${orgId}:${uid || 'anon'}`

function lerRascunho(valor: unknown): RascunhoDoPainel | null {
  const { arranjo, montado, blocos, cores } = (valor ?? {}) as Partial<Record<keyof RascunhoDoPainel, unknown>>
  const lido = lerArranjo(arranjo)
  return lido && { arranjo: lido, montado: montado === true, blocos: lerBlocos(blocos), cores: lerCores(cores) }
}

/** Uma cópia estragada, ou de outra coisa, não se oferece. */
export function lerRascunhoGuardado(chave: string): RascunhoGuardado | null {
  try {
    const { base, em, rascunho } = JSON.parse(localStorage.getItem(chave) ?? 'null') ?? {}
    const lido = lerRascunho(rascunho)
    return typeof base === 'string' && typeof em === 'string' && lido ? { base, em, rascunho: lido } : null
  } catch {
    return null
  }
}

/** O que havia quando a cópia começou; sem isto, ela vale inteira. */
export function baseDaCopia({ base }: RascunhoGuardado): RascunhoDoPainel | null {
  try {
    return lerRascunho(JSON.parse(base))
  } catch {
    return null
  }
}
