/*
 * Compares the purchase worked out from an open employee record with the one the month's order
 * would make for the same person. The first test builds both from the same assignments and
 * settings and expects equal meal-voucher days; the second covers a person not yet saved, where
 * the assignment being edited is the one source of days. Both run without a union rule (`regua:
 * null`) and for January 2027.
 */
import { expect, test } from 'vitest'
import { abrirLotacao, abrirNoFormulario } from '@/cadastro/ficha/formulario'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { ajustesNaData } from '@/cadastro/parametros/ajustesNaData'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { Lotacao } from '@/escalas/tipos'
import { montarBaseDoPedido } from '../pedidos/baseDoPedido'
import { contaDaPessoa } from '../pedidos/compraDaPessoa'
import { compraComoEsta } from './compraComoEsta'

const MES = '2027-01'
const SEM_NADA = { ferias: [], ocorrencias: [], zeradas: [] }
const ana: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2026-01-05', usaVR: true, perfilBeneficioId: 'p' }
/**
 * The discount is 4 now and was 6 until 31 December 2026, so a result of 4 shows that January's
 * settings were used, not those of the day the record was opened.
 */
const parametros = {
  ...PARAMETROS_DO_DP_PADRAO,
  politicasBeneficio: [],
  perfis: [{ id: 'p', nome: 'P', vrValorDiaCentavos: 30_00 }],
  vtDescontoPct: 4,
  anteriores: [{ campo: 'vtDescontoPct', ate: '2026-12-31', valor: 6 }],
}
const noPosto = (id: string, diasFolga: number[], resto: Partial<Lotacao> = {}): Lotacao => ({
  id,
  funcionarioId: 'ana',
  postoId: id,
  status: 'Ativo',
  tipoJornada: '5x2',
  horaEntrada: '08:00',
  horaSaida: '12:00',
  diasFolga,
  ...resto,
})

// Neither post alone passes 20 days: `doca` covers Monday to Wednesday (12 dates in January 2027)
// and `sede` Thursday to Saturday (14). In the second case the extra day is Saturday the 9th, on
// top of 21 weekdays.
test.each([
  ['trabalha em dois postos', [noPosto('doca', [0, 4, 5, 6]), noPosto('sede', [0, 1, 2, 3])]],
  ['trocou uma folga', [noPosto('doca', [0, 6], { diasAjustados: [{ data: '2027-01-09', trabalha: true }] })]],
])('a ficha de quem %s diz o mesmo vale que o pedido do mês', (_, lotacoes) => {
  // Just the first assignment is opened in the form; the second reaches the calculation through
  // `lotacoes`.
  const [lotacaoGuardada] = lotacoes
  const dezembro = ajustesNaData(parametros, '2026-12-30')
  const ficha = {
    id: 'ana',
    guardada: ana,
    form: abrirNoFormulario(ana, [], '').form,
    vale: {},
    lotacao: abrirLotacao(lotacaoGuardada, dezembro),
    lotacaoGuardada,
    lotacoes,
    parametros: dezembro,
    postos: [],
  } as unknown as FichaAberta
  const outros = { empresas: [], funcionarios: [], motivos: [], postos: [], sindicatos: [], instrumentos: [] }
  const base = montarBaseDoPedido(
    { ...SEM_NADA, ...outros, config: [parametros], escalas: lotacoes },
    '2026-12-30',
    fonteDaBase(),
  )
  const { vr } = contaDaPessoa(ana, base, MES).compra
  const naFicha = compraComoEsta(ficha, MES, { ...SEM_NADA, regua: null }, fonteDaBase())
  expect(vr.dias).toBeGreaterThan(20)
  expect([naFicha.compra.vr.dias, naFicha.vtDescontoPct]).toEqual([vr.dias, 4])
})

test('a de quem ainda se está a cadastrar conta os dias da escala que se escolheu', () => {
  const { form } = abrirNoFormulario(null, [], '')
  const ficha = {
    id: null,
    guardada: null,
    form: { ...form, usaVR: true, perfilBeneficioId: 'p' },
    lotacao: abrirLotacao(noPosto('doca', [0, 6]), parametros),
    lotacoes: [],
    parametros,
    postos: [],
  } as unknown as FichaAberta
  // January 2027 has 21 weekdays, the first of them New Year's Day, and 20 are expected.
  expect(compraComoEsta(ficha, MES, { ...SEM_NADA, regua: null }, fonteDaBase()).compra.vr.dias).toBe(20)
})
