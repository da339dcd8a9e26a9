import type { Reuniao } from '@nuvem/comum/acesso'

export const CAMPOS_DO_ROSTO_LEVE = ['funcionarioId', 'nome', 'descriptor', 'amostras'] as const

/** Cinco mil rostos com três amostras dão perto de 300 kB por registro: um tablet os ouve todos com poucas buscas. */
const QUANTOS_REGISTROS = 96

const porNome = (id: string): number => {
  let soma = 0
  for (const letra of id) soma = (soma * 31 + letra.charCodeAt(0)) % QUANTOS_REGISTROS
  return soma
}

export const ROSTOS_LEVES: Reuniao = {
  em: ({ funcionarioId, ativo }) =>
    ativo === true && typeof funcionarioId === 'string' ? { id: `parte-${porNome(funcionarioId)}` } : null,
  lista: 'rostos',
}

export const MODOS_DOS_ROSTOS_LEVES = [
  { valor: 'desligado', titulo: 'Desligado', ajuda: 'Todo tablet baixa a base completa.' },
  { valor: 'casas', titulo: 'Só em algumas casas', ajuda: 'Para experimentar antes.' },
  { valor: 'todas', titulo: 'Em todas as casas', ajuda: 'Todo tablet de porta baixa só os números.' },
] as const
