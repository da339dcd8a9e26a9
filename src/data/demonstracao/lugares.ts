/*
 * Draws made-up addresses for the demonstration. Each function takes the caller's generator and
 * moves it forward, so the same seed with the same order of calls gives the same address. The
 * neighbourhood carries its city, IBGE code and CEP prefix together, and that prefix is what the
 * caller hands on to complete a CEP that agrees with the place.
 */
import type { Sorteio } from './sorteio'

export interface Bairro {
  bairro: string
  cidade: string
  ibge: string
  /** Os cinco primeiros números do CEP. */
  cep: string
}

const RIO = { cidade: 'Rio de Janeiro', ibge: '3304557' }

const ONDE_SE_MORA: readonly Bairro[] = [
  { ...RIO, bairro: 'Campo Grande', cep: '23045' },
  { ...RIO, bairro: 'Bangu', cep: '21810' },
  { ...RIO, bairro: 'Realengo', cep: '21715' },
  { ...RIO, bairro: 'Madureira', cep: '21351' },
  { ...RIO, bairro: 'Santa Cruz', cep: '23510' },
  { ...RIO, bairro: 'Taquara', cep: '22710' },
  { ...RIO, bairro: 'Ramos', cep: '21031' },
  { ...RIO, bairro: 'Tijuca', cep: '20510' },
  { bairro: 'Jardim Primavera', cidade: 'Duque de Caxias', ibge: '3301702', cep: '25215' },
  { bairro: 'Alcântara', cidade: 'São Gonçalo', ibge: '3304904', cep: '24710' },
  { bairro: 'Fonseca', cidade: 'Niterói', ibge: '3303302', cep: '24120' },
  { bairro: 'Comendador Soares', cidade: 'Nova Iguaçu', ibge: '3303500', cep: '26280' },
  { bairro: 'Heliópolis', cidade: 'Belford Roxo', ibge: '3300456', cep: '26123' },
  { bairro: 'Vilar dos Teles', cidade: 'São João de Meriti', ibge: '3305109', cep: '25565' },
]

/**
 * Split on the bar, as several names have spaces inside.
 */
const RUAS =
  'das Acácias|dos Ipês|das Laranjeiras|do Sol Nascente|das Margaridas|Sete de Setembro|da Matriz|dos Bandeirantes|das Hortênsias|do Engenho|da Estação|das Oliveiras|Quinze de Novembro|dos Coqueiros|da Fonte|das Gaivotas|do Mirante|dos Girassóis|da Paz|Nova Esperança'.split(
    '|',
  )

/**
 * Rua stands three times among five, so about 60% of the streets get it.
 */
export const ruaDeExemplo = (sorteio: Sorteio): string =>
  `${sorteio.um(['Rua', 'Rua', 'Rua', 'Avenida', 'Travessa'])} ${sorteio.um(RUAS)}`

/**
 * Five digits of prefix and three drawn ones make the eight of a CEP: "23045" may give
 * "23045-307".
 */
export const cepDeExemplo = (sorteio: Sorteio, prefixo: string): string => `${prefixo}-${sorteio.digitos(3)}`

export const bairroDeExemplo = (sorteio: Sorteio): Bairro => sorteio.um(ONDE_SE_MORA)
