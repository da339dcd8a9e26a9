export const textoLimpo = (valor: unknown): string => String(valor ?? '').trim()

/** As operadoras não distinguem maiúsculas nos códigos. */
export const normalizarCodigo = (codigo: unknown): string => textoLimpo(codigo).toUpperCase()

/** Um mapa só de nulos é o que sobra de escolhas desfeitas: conta como vazio. */
export const preenchido = (valor: unknown): boolean =>
  valor && typeof valor === 'object' ? Object.values(valor).some(preenchido) : textoLimpo(valor) !== ''
