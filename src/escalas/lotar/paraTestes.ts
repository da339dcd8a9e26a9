/*
 * Builds small lotações, postos and the Cadastros around them for tests, with defaults that each
 * test overrides where it matters.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Lotacao, Posto } from '../tipos'
import { type Cadastros, montarCadastros } from './cadastros'

/**
 * The id doubles as the person's id and name, so two lotações of one person need funcionarioId in
 * campos, which is spread last and wins.
 */
export const lotacaoDeTeste = (id: string, campos: Partial<Lotacao> = {}): Lotacao => ({
  id,
  funcionarioId: id,
  funcionarioNome: id,
  postoId: 'portaria',
  status: 'Ativo',
  tipoJornada: '6x1',
  horaEntrada: '07:00',
  horaSaida: '15:20',
  intervaloMin: 60,
  ...campos,
})

/**
 * The doca is the inactive one, for cases that need a deactivated posto.
 */
export const POSTOS_DE_TESTE: readonly Posto[] = [
  { id: 'portaria', nome: 'Portaria', clienteId: 'c' },
  { id: 'garagem', nome: 'Garagem', clienteId: 'c' },
  { id: 'doca', nome: 'Doca', clienteId: 'c', status: 'Inativo' },
]

/** Cada lotação ganha a ficha da sua pessoa, com o que `fichas` disser dela. */
export const cadastrosDeTeste = (
  escalas: readonly Lotacao[],
  fichas: Readonly<Record<string, Partial<Funcionario>>> = {},
  postos = POSTOS_DE_TESTE,
): Cadastros =>
  montarCadastros({
    escalas,
    postos,
    clientes: [],
    pessoas: escalas.map(({ funcionarioId: id }) => ({ id, nome: id, status: 'Ativo', ...fichas[id] }) as Funcionario),
  })
