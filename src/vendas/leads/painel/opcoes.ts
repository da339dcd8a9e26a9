/**
 * Holds the fixed choices of services, segments, origins and shift patterns for a lead. `as const`
 * makes the lists read-only and gives each entry its literal type, so they can serve as unions
 * too.
 */
export const SERVICOS = [
  'Portaria',
  'Vigilância desarmada',
  'Vigilância armada',
  'Ronda',
  'Recepção',
  'Limpeza e conservação',
  'Jardinagem',
  'Manutenção',
  'Brigada',
  'Equipe para eventos',
] as const

export const SEGMENTOS = [
  'Condomínio residencial',
  'Condomínio comercial',
  'Indústria',
  'Comércio',
  'Hospital',
  'Escola',
  'Hotel',
  'Órgão público',
  'Eventos',
] as const

export const ORIGENS = ['Indicação', 'Site', 'WhatsApp', 'Prospecção', 'Feira', 'Licitação', 'Cliente antigo'] as const

export const ESCALAS = ['12x36', '5x2', '6x1', '24 horas, 7 dias', 'Só à noite', 'Só em dias úteis'] as const
