/*
 * Maps the first piece of a portal path to the component it opens. Each entry gives tela a dynamic
 * import and the name of the export to take from it, so a screen's code can load apart from the
 * frame.
 */
import type { FunctionComponent } from 'react'
import { tela } from '@/shell/inicio/salas'

export interface PropsDaTela {
  /** Pergunta se a pessoa quer mesmo sair do portal. */
  pedirSaida: () => void
}

/**
 * Three paths share this one component, so moving between '', 'fazer' and 'cadastro' does not
 * change the component type.
 */
const inicio = tela(() => import('../inicio/TelaInicio'), 'TelaInicio')

/** O que cada endereço abre, pelo primeiro pedaço do caminho; "" é o início. */
export const TELAS_DO_PORTAL: Readonly<Record<string, FunctionComponent<PropsDaTela>>> = {
  '': inicio,
  fazer: inicio,
  cadastro: inicio,
  documentos: tela(() => import('../documentos/TelaDosDocumentos'), 'TelaDosDocumentos'),
  pedir: tela(() => import('../pedidos/TelaPedir'), 'TelaPedir'),
  pedidos: tela(() => import('../pedidos/TelaDosPedidos'), 'TelaDosPedidos'),
  ponto: tela(() => import('../ponto/TelaDoPonto'), 'TelaDoPonto'),
  escala: tela(() => import('../escala/TelaDaEscala'), 'TelaDaEscala'),
  materiais: tela(() => import('../materiais/TelaMateriais'), 'TelaMateriais'),
  ferias: tela(() => import('../ferias/TelaFerias'), 'TelaFerias'),
  beneficios: tela(() => import('../beneficios/TelaBeneficios'), 'TelaBeneficios'),
  dados: tela(() => import('../dados/TelaMeusDados'), 'TelaMeusDados'),
  ajuda: tela(() => import('../ajuda/TelaAjuda'), 'TelaAjuda'),
  mais: tela(() => import('./TelaMais'), 'TelaMais'),
  busca: tela(() => import('./TelaBuscar'), 'TelaBuscar'),
}
