/*
 * Checks the voucher option form by its readable text, first from hand-made data and then from an
 * employee record turned into form data by termoDaFicha. The first test fixes the figures, the
 * second decides who gets the opting declaration and who the refusal, and the last looks at the
 * form data itself to see which source wins for the discount and the days. The record-based tests
 * run on today's date, so their expectations must hold in any month.
 */
import { expect, test } from 'vitest'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { lidoNoPapel } from '@/data/papel/paraTestes'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import type { PerfilBeneficio, PoliticaBeneficio } from '../../tipos'
import { papelTermoOpcaoVt } from './papelTermoOpcaoVt'
import { termoDaFicha } from './termoDaFicha'

const IDENTIDADE = { nomeExibicao: 'Grupo Alfa', corPrimaria: '#0f766e', logoDataUrl: '' }
const TRECHO = {
  id: '1',
  modo: 'onibus',
  descricao: 'Linha 100',
  tarifaId: null,
  tarifaCentavos: 470,
  viagensDia: 2,
} as const
/**
 * No descontoPct and no diasPrevistos, so the defaults of the form show. The issue time is
 * mid-afternoon UTC, which is still 1 March in Brazil.
 */
const TERMO = {
  layout: IDENTIDADE,
  colaborador: { nome: 'Bia' },
  trechos: [TRECHO],
  tabela: [],
  integracoes: [],
  emitidoEm: new Date('2026-03-01T15:00:00Z'),
}

test('o termo de opção diz o custo, o desconto da lei e os meios declarados', () => {
  const papel = lidoNoPapel(papelTermoOpcaoVt(TERMO))
  // One stretch at 470 centavos, twice a day, is 940, hence R$ 9,40.
  expect(papel).toContain(
    'Custo por dia R$ 9,40 Dias previstos no mês — Desconto do colaborador até 6% do salário-base',
  )
  expect(papel).toContain('Ônibus Linha 100 R$ 4,70 2×')
  // With no integrations the daily cost equals the full fare, and the note needs it to be strictly
  // lower.
  expect(papel).not.toContain('integração tarifária')
  expect(papel).toContain('Emitido em 01/03/2026')
  expect(lidoNoPapel(papelTermoOpcaoVt({ ...TERMO, trechos: [] }))).toContain('Nenhum meio de transporte declarado.')
})

const FICHA_ABERTA = { parametros: PARAMETROS_DO_DP_PADRAO, postos: [], empresas: [] } as unknown as FichaAberta

// The boolean says whether the person opts. An unset usaVT counts as a refusal only if something
// was said about the vouchers, which is why the empty record still opts.
test.each<[string, Partial<Funcionario>, boolean]>([
  ['só recebe vale-refeição', { usaVR: true }, false],
  ['disse que não quer o de transporte', { usaVT: false }, false],
  ['recebe os dois', { usaVR: true, usaVT: true }, true],
  ['nada disse de vales', {}, true],
])('a declaração de quem %s', (_, vales, opta) => {
  const bia = { id: 'bia', nome: 'Bia', valeTransporte: { trechos: [TRECHO] }, ...vales } as Funcionario
  const termo = termoDaFicha(FICHA_ABERTA, bia, IDENTIDADE as IdentidadeVisual, fonteDaBase(), null)
  const papel = lidoNoPapel(papelTermoOpcaoVt(termo))
  const daOpcao = [
    'Opto pelo vale',
    'Autorizo o desconto',
    'até 6% do salário-base',
    'Meios de transporte',
    'Linha 100',
  ]
  // All or nothing: an opting form must hold every phrase, and a refusal must hold none of them,
  // not even the route still saved in the record.
  expect(daOpcao.filter(trecho => papel.includes(trecho))).toEqual(opta ? daOpcao : [])
  expect(papel.includes('Não quero o vale-transporte, que a empresa me ofereceu.')).toBe(!opta)
})

test('o termo diz os dias e o desconto da compra do mês, e não os do perfil de quem trabalha dia sim, dia não', () => {
  const convencao: PoliticaBeneficio = {
    id: 'cct',
    nome: 'CCT',
    categoria: 'vigilancia',
    uf: 'RJ',
    municipios: [],
    vigenteDe: '2020-01-01',
    vigenteAte: null,
    situacao: 'ativa',
    alimentacao: [],
    vt: { descontoPct: 4, clausula: 'cl. 1' },
  }
  // The profile's 26 days are the last fallback, used only when neither an override nor the shift
  // schedule gives a number.
  const perfil = { id: 'p', nome: 'Padrão', diasMes: 26 } as PerfilBeneficio
  const lotacao = {
    postoId: 'p1',
    tipoJornada: '12x36',
    diaBase: '2026-01-01',
    horaEntrada: '07:00',
    horaSaida: '19:00',
  }
  const ficha = {
    parametros: { ...PARAMETROS_DO_DP_PADRAO, politicasBeneficio: [convencao], perfis: [perfil] },
    postos: [{ id: 'p1', nome: 'Portaria', municipio: 'Rio de Janeiro', uf: 'RJ' }],
    empresas: [],
    lotacaoGuardada: lotacao,
  } as unknown as FichaAberta
  const bia = { id: 'bia', nome: 'Bia', cargo: 'Vigilante', perfilBeneficioId: 'p' } as Funcionario
  const termo = termoDaFicha(ficha, bia, IDENTIDADE as IdentidadeVisual, fonteDaBase(), null)
  expect(termo).toMatchObject({ descontoPct: 4, localTrabalho: 'Portaria' })
  // Working every other day gives 14 days in a 28-day month and up to 16 in a 31-day one. The
  // month is the current one, so a single number would fail in some months.
  expect([14, 15, 16]).toContain(termo.diasPrevistos)
})
