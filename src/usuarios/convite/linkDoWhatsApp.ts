const ENDERECO_DA_CONVERSA: string = import.meta.env.VITE_ENDERECO_DA_CONVERSA || 'https://wa.me'

/** Abre a conversa com o texto pronto; sem um telefone que sirva, quem envia escolhe o contato. */
export function linkDoWhatsApp(texto: string, telefone?: string | null): string {
  const digitos = (telefone ?? '').replace(/\D/g, '')
  const numero = digitos.length >= 12 ? digitos : digitos.length >= 10 ? `55${digitos}` : ''
  return `${ENDERECO_DA_CONVERSA}/${numero}?text=${encodeURIComponent(texto)}`
}
