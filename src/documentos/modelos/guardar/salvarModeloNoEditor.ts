import { pluralizar } from '@/data/texto/basico'
import { conferirModeloDeDocumento } from '../conferirModelo'
import type { ModeloDeDocumento } from '../modelo'
import { normalizarModeloDeDocumento } from '../normalizar'

/** O que está na folha, como se gravaria; sem nome ainda não se grava, mas já se confere. */
export const comoSeGrava = (modelo: ModeloDeDocumento): ModeloDeDocumento =>
  normalizarModeloDeDocumento(modelo) ?? modelo

/** Por que este modelo ainda não se grava, ou "". */
export function fraseDosImpedimentos(modelo: ModeloDeDocumento): string {
  const quantos = conferirModeloDeDocumento(comoSeGrava(modelo)).filter(
    ({ gravidade }) => gravidade === 'impede',
  ).length
  return quantos
    ? `Há ${pluralizar(quantos, 'ponto', 'pontos')} a corrigir antes de gravar. Veja a lista acima da folha.`
    : ''
}

export function notaDaGravacao(antes: ModeloDeDocumento['situacao'], agora: 'rascunho' | 'publicado'): string {
  if (agora === 'rascunho') return 'Rascunho'
  return antes === 'publicado' ? 'Publicação atualizada' : 'Publicado'
}
