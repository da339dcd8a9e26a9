import { pluralizar } from '@/data/texto/basico'
import { conferirModeloDeDocumento, MODELO_GRANDE_DEMAIS, type ProblemaDoModelo } from '../conferirModelo'
import type { ModeloDeDocumento } from '../modelo'
import { normalizarModeloDeDocumento } from '../normalizar'

/** O que está na folha, como se gravaria; sem nome ainda não se grava, mas já se confere. */
export const comoSeGrava = (modelo: ModeloDeDocumento): ModeloDeDocumento =>
  normalizarModeloDeDocumento(modelo) ?? modelo

/** O que há a corrigir na folha, também nas imagens que, passando do total, não se gravariam. */
export function problemasDaFolha(modelo: ModeloDeDocumento): ProblemaDoModelo[] {
  const comoFica = comoSeGrava(modelo)
  const problemas = conferirModeloDeDocumento(comoFica)
  const perdeImagem = comoFica.blocos.length < modelo.blocos.length && !problemas.includes(MODELO_GRANDE_DEMAIS)
  return perdeImagem ? [...problemas, MODELO_GRANDE_DEMAIS] : problemas
}

/** Por que este modelo ainda não se grava, ou "". */
export function fraseDosImpedimentos(modelo: ModeloDeDocumento): string {
  const quantos = problemasDaFolha(modelo).filter(({ gravidade }) => gravidade === 'impede').length
  return quantos
    ? `Há ${pluralizar(quantos, 'ponto', 'pontos')} a corrigir antes de gravar. Veja a lista acima da folha.`
    : ''
}

export function notaDaGravacao(antes: ModeloDeDocumento['situacao'], agora: 'rascunho' | 'publicado'): string {
  if (agora === 'rascunho') return 'Rascunho'
  return antes === 'publicado' ? 'Publicação atualizada' : 'Publicado'
}
