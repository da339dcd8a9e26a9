/*
 * Runs one fixed day, 10 June 2026, against different sets of monthly records and checks which
 * payroll months are still asked for and by when. Each case overrides only what it needs; the rest
 * comes from defaults with a single gap, March. An empty expected list means that nothing may be
 * asked.
 */
import { expect, test } from 'vitest'
import { diaBr } from '@/data/calendario/textos'
import type { CompetenciaDoEsocial } from '../esocial/competencia'
import type { Empresa, Funcionario } from '../tipos'
import { fechamentosNoEsocial, type MesesNoEsocial } from './fechamentosNoEsocial'

/**
 * One person per company, admitted long before the months under test unless the case gives a later
 * date.
 */
const fichaEm = (empresaId: string, admissao = '2023-03-05'): Funcionario => ({
  ...{ id: empresaId, nome: 'Ana', status: 'Ativo' },
  empresaId,
  admissao,
})
const doMes = (
  competencia: string,
  situacao: CompetenciaDoEsocial['situacao'] = 'fechada',
  resto: Partial<CompetenciaDoEsocial> = {},
): CompetenciaDoEsocial => ({
  ...{ id: '', empresaId: 'norte', ambiente: 'producao', competencia, situacao },
  ...resto,
})
/**
 * February is absent here too, so that each list below can add it in the state it needs, without
 * two records for the same month.
 */
const SEM_MARCO = ['2026-01', '2026-04', '2026-05'].map(mes => doMes(mes))
const COM_FEVEREIRO = [...SEM_MARCO, doMes('2026-02')]
/**
 * The expected date follows the reopening: reopened on 9 June, February is due on 15 June;
 * reopened on 9 April, on 15 April.
 */
const reabertoEm = (atualizadaEm: string) => [...SEM_MARCO, doMes('2026-02', 'reaberta', { atualizadaEm })]
const doSul = (competencia: string) => doMes(competencia, 'fechada', { empresaId: 'sul' })
const empresa = (id: string, esocial: Empresa['esocial'] = {}): Empresa => ({ id, nome: id, cnpj: '', esocial })
const mandadoPor = (quemEnvia: string, primeiraCompetencia = '') => [
  empresa('norte', { jaNoGoverno: { desde: '2024-01', quemEnvia, primeiraCompetencia } }),
]

// In the case with two companies, sul's first record is March, so January and February aren't
// asked of it; its gap is April, due on 15 May.
test.each<[string, string[], Partial<MesesNoEsocial>]>([
  ['que ninguém começou', ['Folha de 03/2026: 15/04/2026'], {}],
  [
    'que só se mandou para experimentar',
    ['Folha de 03/2026: 15/04/2026'],
    { mesesNoEsocial: [...COM_FEVEREIRO, doMes('2026-03', 'fechada', { ambiente: 'restrita' })] },
  ],
  ['em que não havia ninguém', [], { fichas: [fichaEm('norte', '2026-04-01')] }],
  [
    'que outra empresa começou depois',
    ['Folha de 03/2026 · norte: 15/04/2026', 'Folha de 04/2026 · sul: 15/05/2026'],
    {
      fichas: ['norte', 'sul'].map(id => fichaEm(id)),
      empresas: ['norte', 'sul'].map(id => empresa(id)),
      mesesNoEsocial: [...COM_FEVEREIRO, doSul('2026-03'), doSul('2026-05')],
    },
  ],
  ['de antes do primeiro, já gerado a meio de junho', [], { mesesNoEsocial: [doMes('2026-06', 'aberta')] }],
  ['que ainda foi pelo outro sistema', [], { empresas: mandadoPor('este', '2026-04') }],
  ['de quem voltou ao outro sistema', [], { empresas: mandadoPor('') }],
  [
    'reaberto ontem, que já se tinha entregado',
    ['Folha de 02/2026: 15/06/2026', 'Folha de 03/2026: 15/04/2026'],
    { mesesNoEsocial: reabertoEm('2026-06-09T12:00:00Z') },
  ],
  [
    'reaberto em abril, e esquecido',
    ['Folha de 02/2026: 15/04/2026', 'Folha de 03/2026: 15/04/2026'],
    { mesesNoEsocial: reabertoEm('2026-04-09T12:00:00Z') },
  ],
])('em junho, do mês %s pede-se %j', (_, esperados, registros) => {
  // The same people serve as `fichas` and `noQuadro`, so a case that changes them changes both.
  const fichas = registros.fichas ?? [fichaEm('norte')]
  const { prazos } = fechamentosNoEsocial({
    ...{ hoje: '2026-06-10', noQuadro: fichas, mesesNoEsocial: COM_FEVEREIRO },
    ...registros,
    fichas,
  })
  // Deadlines without a company are left out of the comparison. The texts are sorted before
  // comparing, so expected lists must be written in text order.
  const ditos = prazos.flatMap(prazo => ('empresaId' in prazo ? `${prazo.sobre}: ${diaBr(prazo.venceEm)}` : []))
  expect(ditos.sort()).toEqual(esperados)
})
