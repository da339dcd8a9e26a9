import { soDigitos } from './basico'
import { ehTelefoneDeFora, numeroComPais } from './telefone'

const ENDERECO_DA_CONVERSA: string = import.meta.env.VITE_ENDERECO_DA_CONVERSA || 'https://wa.me'

/** Abre a conversa, com o texto pronto se houver; sem um telefone que sirva, quem envia escolhe o contato. */
export function linkDoWhatsApp(texto: string, telefone?: string | null): string {
  const deFora = ehTelefoneDeFora(telefone) ? soDigitos(telefone) : ''
  const numero = numeroComPais(telefone) || deFora
  return `${ENDERECO_DA_CONVERSA}/${numero}${texto && `?text=${encodeURIComponent(texto)}`}`
}
