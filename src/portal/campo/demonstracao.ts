/*
 * Supplies the demonstration data with one appearance document holding a single company model. It
 * goes through normalizarAparencia like stored data, which fills in the default left out here.
 */
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { DOCUMENTO_DA_APARENCIA, normalizarAparencia } from './aparencia/aparencia'

const aparencia = normalizarAparencia({
  modelos: [
    {
      id: 'atalaia',
      nome: 'Atalaia',
      base: 'tonal',
      cores: { acento: '#0F766E', topo: '#134E4A', barra: '#FFFFFF' },
      raio: 16,
    },
  ],
  pessoaPodeTrocar: true,
})

export const parte: ParteDaDemonstracao = {
  gerar: () => [documento('config', { id: DOCUMENTO_DA_APARENCIA, ...aparencia })],
}
