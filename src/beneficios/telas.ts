import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'beneficios-convencoes': tela(() => import('./convencoes/tela/ConvencoesBeneficioPage'), 'ConvencoesBeneficioPage'),
    'beneficios-pedidos': tela(() => import('./central/PedidosBeneficioPage'), 'PedidosBeneficioPage'),
  },
}
