/*
 * Declares the monthly benefit, order, running account and report screens of the 'beneficios'
 * section.
 */
import { DP, FOLHA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * Three of them share 'beneficios_pedidos'. The running account depends on 'beneficios_apuracoes'
 * and is the only one closed to those who don't read its data.
 */
export const telasPedidosDeBeneficio: readonly DefinicaoDeTela[] = [
  { key: 'vt-vr', rotulo: 'Benefícios do mês', secao: 'beneficios', roles: DP, colecoes: ['beneficios_pedidos'] },
  {
    key: 'beneficios-pedidos',
    rotulo: 'Pedidos de benefício',
    secao: 'beneficios',
    roles: FOLHA,
    colecoes: ['beneficios_pedidos'],
  },
  {
    key: 'beneficios-conta-corrente',
    rotulo: 'Conta corrente de benefícios',
    secao: 'beneficios',
    roles: FOLHA,
    colecoes: ['beneficios_apuracoes'],
    somenteQuemLeDados: true,
  },
  {
    key: 'beneficios-relatorios',
    rotulo: 'Relatórios de benefícios',
    secao: 'beneficios',
    roles: FOLHA,
    colecoes: ['beneficios_pedidos'],
  },
]
