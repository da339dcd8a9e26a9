import type { TipoDeDocumentoDePagamento as Tipo } from '../documento'
import { acharModelo, type ModeloDaEmpresa, type ModeloEmUso, modeloDeFabrica } from './modelosDaEmpresa'

export const TODAS_AS_EMPRESAS = '*'

/** O documento `config/contracheques`. */
export interface ConfigDeContracheques {
  modelos?: ModeloDaEmpresa[]
  /** O modelo de cada tipo, por empresa ou para todas; nulo quando a escolha foi desfeita. */
  padroes?: Record<string, Partial<Record<Tipo, string | null>>>
  /** Nome e versão do modelo de contracheque que se exporta no programa de fora. */
  modeloDeFora?: string
}

export interface AjustesDosModelos {
  cfg: ConfigDeContracheques
  /** O `contrachequePadrao` do DP: é o padrão geral do mensal até alguém escolher outro, ou o de fábrica. */
  padraoAntigo: string | null
}

/** O que foi escolhido exatamente ali, ainda que o modelo não exista mais. */
export function padraoEscolhido({ cfg, padraoAntigo }: AjustesDosModelos, onde: string, tipo: Tipo): string | null {
  const escolhido = cfg.padroes?.[onde]?.[tipo]
  if (escolhido !== undefined) return escolhido
  return onde === TODAS_AS_EMPRESAS && tipo === 'mensal' ? padraoAntigo : null
}

/** O padrão que aponta para um modelo apagado volta ao de fábrica, e não ao geral. */
export function modeloQueVale(ajustes: AjustesDosModelos, empresaId: string, tipo: Tipo): ModeloEmUso {
  const id = padraoEscolhido(ajustes, empresaId, tipo) ?? padraoEscolhido(ajustes, TODAS_AS_EMPRESAS, tipo)
  return acharModelo(id, ajustes.cfg.modelos) ?? modeloDeFabrica(tipo)
}

export const usosDoModelo = ({ padroes = {} }: ConfigDeContracheques, id: string): { onde: string; tipo: Tipo }[] =>
  Object.entries(padroes).flatMap(([onde, porTipo]) =>
    Object.entries(porTipo).flatMap(([tipo, modelo]) => (modelo === id ? { onde, tipo: tipo as Tipo } : [])),
  )
