/*
 * Collects a record's attachments by scanning every field, keeping the first twelve links that
 * pass ehSeguro, in field order.
 */
import { rotaDoArquivo } from '@nuvem/comum/rotas'
import type { Anexo } from './caixa'

const MAXIMO_DE_ANEXOS = 12

/** Um arquivo do próprio sistema, ou um endereço seguro de fora. */
const ehSeguro = (url: unknown): url is string =>
  typeof url === 'string' && (url.startsWith(rotaDoArquivo('')) || /^https:\/\//i.test(url))

function anexosDoCampo(campo: string, valor: unknown): Anexo[] {
  if (Array.isArray(valor))
    return valor.flatMap((item, i) =>
      ehSeguro(item?.url) ? { nome: item.nome || `${campo} ${i + 1}`, url: item.url } : [],
    )
  // The field name minus its last three letters becomes the label: 'fotoUrl' gives 'foto', and
  // plain 'url' gives 'arquivo'.
  return /url$/i.test(campo) && ehSeguro(valor) ? [{ nome: campo.slice(0, -3) || 'arquivo', url: valor }] : []
}

export const anexosDoPedido = (registro: object): Anexo[] =>
  Object.entries(registro)
    .flatMap(([campo, valor]) => anexosDoCampo(campo, valor))
    .slice(0, MAXIMO_DE_ANEXOS)
