import { textoAparado } from '@/data/texto/basico'

/** As operadoras não distinguem maiúsculas nos códigos. */
export const normalizarCodigo = (codigo: unknown): string => textoAparado(codigo).toUpperCase()

/** Um mapa só de nulos é o que sobra de escolhas desfeitas: conta como vazio. */
export const preenchido = (valor: unknown): boolean =>
  valor && typeof valor === 'object' ? Object.values(valor).some(preenchido) : textoAparado(valor) !== ''
