/*
 * Builds small, predictable registries for tests: one company, one post and a fixed current day,
 * with everyone placed in that post. Tests supply the instruments and people, and may replace
 * parts of the configuration.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Instrumento } from '../instrumentos'
import { SINDICATOS } from '../regua/paraTestes'
import type { Cadastros } from './cadastros'

/**
 * The default salary is 200_010 centavos, above the 190_000 of the table below, so the two are
 * told apart in results. `campos` comes last and overrides any default.
 */
export const vigilante = (id: string, campos: Partial<Funcionario> = {}) =>
  ({
    id,
    nome: id,
    cargo: 'Vigilante',
    empresaId: 'e1',
    status: 'Ativo',
    admissao: '2020-01-06',
    salarioCentavos: 200_010,
    ...campos,
  }) as Funcionario

/**
 * `config` is spread last, so passing `cargos` replaces the single default role instead of adding
 * to it. Placements are in `lotacoes`, while `todasAsLotacoes` stays empty.
 */
export const cadastrosDeTeste = (
  instrumentos: Instrumento[],
  pessoas: Funcionario[],
  config: Partial<ParametrosDoDp> = {},
): Cadastros => ({
  hoje: '2026-06-10',
  config: { ...PARAMETROS_DO_DP_PADRAO, cargos: [{ nome: 'Vigilante' }], ...config },
  regua: { sindicatos: SINDICATOS, instrumentos },
  convencoes: [
    {
      id: 'tabela',
      nome: 'Tabela',
      vigenteDe: '2026-01-01',
      tabelaDeFuncoes: [{ nome: 'Vigilante', centavos: 190_000 }],
    },
  ],
  empresas: [{ id: 'e1', nome: 'Alfa' } as Empresa],
  pessoas,
  postos: new Map([['p1', { id: 'p1', nome: 'Portaria', uf: 'RJ', municipio: 'Maricá' } as Posto]]),
  lotacoes: new Map(pessoas.map(({ id }) => [id, { funcionarioId: id, postoId: 'p1' } as Lotacao])),
  todasAsLotacoes: new Map(),
})
