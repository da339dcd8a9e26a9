import { normalizarTexto } from '@/data/texto/basico'

/** Nenhum nome chega a tanto. Uma conta da folha compara-o centenas de vezes, e um texto sem fim parava o servidor para todos. */
export const inicioDoNome = (nome: unknown): string => String(nome ?? '').slice(0, 400)

/** Dois cargos são o mesmo quando esta forma é igual: "Vigilante/Líder" e "vigilante lider". */
export const normalizarNomeDeCargo = (nome: unknown): string =>
  normalizarTexto(inicioDoNome(nome))
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()

/** Categorias e municípios se comparam como os cargos. */
export const chaveDoNome = (nome: unknown): string => normalizarNomeDeCargo(nome)

const SIGLAS = new Set(['cftv', 'asg', 'cco', 'epi'])
const LIGACOES = new Set(['de', 'da', 'do', 'das', 'dos', 'e', 'em', 'ou', 'com', 'sem', 'a', 'o', 'para'])

/** Como se escreve um cargo novo: "VIGILANTE DE CFTV/PORTARIA" vira "Vigilante de CFTV / Portaria". */
export const formatarNomeDeCargo = (nome: string): string =>
  nome
    .trim()
    .toLowerCase()
    .replace(/\s*\/\s*/g, ' / ')
    .split(/\s+/)
    .map((palavra, lugar) => {
      if (SIGLAS.has(palavra)) return palavra.toUpperCase()
      return lugar > 0 && LIGACOES.has(palavra) ? palavra : palavra.charAt(0).toUpperCase() + palavra.slice(1)
    })
    .join(' ')

/** "Auxiliar de Serviços Gerais" é "asg". */
export const siglaDoNome = (nome: string): string =>
  normalizarNomeDeCargo(nome)
    .split(' ')
    .filter(palavra => !LIGACOES.has(palavra))
    .map(palavra => palavra.charAt(0))
    .join('')
