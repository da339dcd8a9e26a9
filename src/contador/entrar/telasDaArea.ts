/*
 * Maps each screen key of the catalogue to a component wrapped by tela and reached through a
 * dynamic import, so the screens' code sits outside this module. The Record type makes a catalogue
 * key without a screen a compile error.
 */
import { type Tela, tela } from '@/shell/inicio/salas'
import type { ChaveDaTela } from '../catalogo'

/**
 * One Tela serves empresas, tributos, retencoes, servicos and folha. Nothing here tells it which
 * of them is open, so ValoresDaSecao has to learn that by itself, and a change to it reaches all
 * five.
 */
const secao = tela(() => import('../publicar/secoes/ValoresDaSecao'), 'ValoresDaSecao')

/** Quem desenha cada tela do catálogo. */
export const telasDaArea: Record<ChaveDaTela, Tela> = {
  painel: tela(() => import('../painel/PainelDoContador'), 'PainelDoContador'),
  'primeiros-passos': tela(() => import('../painel/PassosDaEmpresa'), 'PassosDaEmpresa'),
  atualizacoes: tela(() => import('../atualizacoes/Atualizacoes'), 'Atualizacoes'),
  ajuda: tela(() => import('../painel/Ajuda'), 'Ajuda'),
  publicacoes: tela(() => import('../publicar/lotes/Publicacoes'), 'Publicacoes'),
  'linha-de-base': tela(() => import('../publicar/linhaDeBase/LinhaDeBase'), 'LinhaDeBase'),
  empresas: secao,
  tributos: secao,
  retencoes: secao,
  servicos: secao,
  folha: secao,
  contratos: tela(() => import('../publicar/secoes/ValoresDosContratos'), 'ValoresDosContratos'),
  contas: tela(() => import('../publicar/secoes/PlanoDeContas'), 'PlanoDeContas'),
  solicitacoes: tela(() => import('../pedidos/SolicitacoesDoContador'), 'SolicitacoesDoContador'),
  agenda: tela(() => import('../agenda/AgendaDoContador'), 'AgendaDoContador'),
  fechamento: tela(() => import('../exportar/FechamentoDoMes'), 'FechamentoDoMes'),
  exportacoes: tela(() => import('../exportar/Exportacoes'), 'Exportacoes'),
  consultas: tela(() => import('../consultar/ConsultasDoContador'), 'ConsultasDoContador'),
  historico: tela(() => import('../consultar/HistoricoDaEmpresa'), 'HistoricoDaEmpresa'),
}
