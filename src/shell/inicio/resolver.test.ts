/*
 * Runs a table of sessions through the resolver and compares the environment and the super admin
 * flag it gives back. Each row is spread over a neutral base with no claims and no address, so it
 * names just the fields that decide its case.
 */
import { expect, test, vi } from 'vitest'
import { AMBIENTE_DO_CONTADOR } from '@/sessao/ajustes'
import { type EntradaDaResolucao, resolverTipoEAmbiente } from './resolver'

/**
 * Hoisted above the imports because the resolver reads VITE_EQUIPE once, while its module loads;
 * stubbed any later, this address would not be in its set.
 */
const NA_LISTA = vi.hoisted(() => {
  const email = 'ana@plataforma.example'
  vi.stubEnv('VITE_EQUIPE', email)
  return { email }
})
const BASE: EntradaDaResolucao = { anonimo: false, claims: {}, email: '', ambientePadrao: 'principal' }
const EQUIPE = { orgId: 'casa', equipe: true }
/**
 * Carries the team mark too, yet its rows expect false: the accountant branch returns before the
 * team check is reached.
 */
const CONTADOR = { orgId: 'casa', tipo: 'contador', equipe: true }

test.each<[string, Partial<EntradaDaResolucao>, string, boolean]>([
  ['equipe atendendo um cliente', { claims: EQUIPE, override: 'cliente' }, 'cliente', true],
  ['equipe na própria casa', { claims: EQUIPE }, 'casa', true],
  ['outra pessoa com o atendimento de alguém no navegador', { claims: { orgId: 'x' }, override: 'y' }, 'x', false],
  ['equipe de um ambiente só', { claims: { equipe: 'mostra' } }, 'mostra', true],
  ['endereço da lista, sem empresa', { ...NA_LISTA, override: 'y' }, 'y', true],
  ['endereço da lista na conta de uma empresa', { ...NA_LISTA, claims: { orgId: 'x' }, override: 'y' }, 'x', false],
  ['conta sem ambiente', {}, 'principal', false],
  ['contador que escolheu', { claims: CONTADOR, escolhaDoContador: 'cliente', override: 'y' }, 'cliente', false],
  ['contador sem escolha', { claims: CONTADOR, escolhaDoContador: 7 }, AMBIENTE_DO_CONTADOR, false],
  ['contador com escolha torta', { claims: CONTADOR, escolhaDoContador: '../x' }, AMBIENTE_DO_CONTADOR, false],
])('%s', (_, entrada, orgResolvida, superAdmin) =>
  expect(resolverTipoEAmbiente({ ...BASE, ...entrada })).toMatchObject({ orgResolvida, superAdmin }),
)
