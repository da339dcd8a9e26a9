/*
 * Registers the benefits screens by key, giving for each a dynamic import and the name of the page
 * it exports; the imports sit inside functions, so no page module loads until its function is
 * called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'vt-vr': tela(() => import('./central/mes/BeneficiosPage'), 'BeneficiosPage'),
    'beneficios-pedidos': tela(() => import('./central/lista/PedidosBeneficioPage'), 'PedidosBeneficioPage'),
    'beneficios-conta-corrente': tela(
      () => import('./relatorios/conta/ContaCorrenteBeneficiosPage'),
      'ContaCorrenteBeneficiosPage',
    ),
    'beneficios-relatorios': tela(() => import('./relatorios/tela/RelatoriosBeneficioPage'), 'RelatoriosBeneficioPage'),
    'beneficios-convencoes': tela(() => import('./convencoes/tela/ConvencoesBeneficioPage'), 'ConvencoesBeneficioPage'),
  },
}
