import { ehMapa } from '@nuvem/comum/valores'
import { comoTexto } from '@/data/texto/basico'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { type CamadaDeTextos, juntarCamadas } from '../propostas/camadas'
import type { ModeloDeTextosAberto } from './salvarTextos'

/** O que se editava, e o que estava guardado quando se começou. */
export interface TextosDaEmpresaEmEdicao {
  camada: CamadaDeTextos
  partiuDe: string
}

export interface ModeloDeTextosEmEdicao extends ModeloDeTextosAberto {
  partiuDe: string
}

export interface RascunhosDosTextos {
  empresa: TextosDaEmpresaEmEdicao | null
  modelo: ModeloDeTextosEmEdicao | null
}

const chave = (orgId: string) => `central-propostas:rascunhos:${orgId}`

/** O que ficou por salvar neste aparelho antes de a página recarregar. */
export function lerRascunhos(orgId: string): RascunhosDosTextos {
  try {
    const { empresa, modelo } = JSON.parse(lerDoAparelho(chave(orgId)) ?? '{}') as Record<string, unknown>
    return {
      empresa: ehMapa(empresa)
        ? { camada: juntarCamadas(empresa.camada as object), partiuDe: comoTexto(empresa.partiuDe) }
        : null,
      modelo: ehMapa(modelo)
        ? {
            id: comoTexto(modelo.id) || null,
            nome: comoTexto(modelo.nome),
            descricao: comoTexto(modelo.descricao),
            camada: juntarCamadas(modelo.camada as object),
            partiuDe: comoTexto(modelo.partiuDe),
          }
        : null,
    }
  } catch {
    return { empresa: null, modelo: null }
  }
}

/** Muda só um dos dois: o outro pode ser de outra aba aberta. */
export function guardarRascunho<Q extends keyof RascunhosDosTextos>(
  orgId: string,
  qual: Q,
  rascunho: RascunhosDosTextos[Q],
): void {
  const todos = { ...lerRascunhos(orgId), [qual]: rascunho }
  guardarNoAparelho(chave(orgId), todos.empresa || todos.modelo ? JSON.stringify(todos) : null)
}
