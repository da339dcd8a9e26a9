import { ehIdDeAmbiente } from '@/sessao/ajustes'
import { normalizarCodigoDaEmpresa } from './enderecoInterno'

function codigoNoTexto(texto: string, site: string): string {
  if (!URL.canParse(texto)) return texto
  const { origin, pathname, searchParams } = new URL(texto)
  return origin === site && pathname === '/login' ? (searchParams.get('empresa') ?? '') : ''
}

/** O QR vem de fora: vale o código da empresa ou o endereço de entrada deste site, e nada mais. */
export function empresaDoQr(texto: string, site: string): string | null {
  const codigo = normalizarCodigoDaEmpresa(codigoNoTexto(texto.trim(), site))
  return ehIdDeAmbiente(codigo) ? codigo : null
}
