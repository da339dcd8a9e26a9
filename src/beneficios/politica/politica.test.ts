import { describe, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { ParametrosDoDp } from '@/folha/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/folha/parametros/padrao'
import { calcularCompraDoMes } from '../compraDeBeneficio'
import type { PoliticaBeneficio, RegraBeneficio } from '../tipos'
import { contagemVazia, contarPlantao } from './contagem'
import { escolherPolitica } from './escolha'
import { travaDoBeneficio } from './vales'

const REGRA: RegraBeneficio = {
  ...{ id: 'r', tipo: 'VR', nome: 'Tíquete', valorCentavos: 3000, unidade: 'plantao', clausula: 'cl. 1' },
  desconto: { modo: 'ate', percentual: 20, aplicadoPct: 25, arredondamento: 'comercial', clausula: 'cl. 2' },
}
const politica = (id: string, mais: Partial<PoliticaBeneficio> = {}): PoliticaBeneficio => ({
  ...{ id, nome: id, categoria: 'vigilancia', uf: 'RJ', municipios: [], vigenteDe: '2026-01-01', vigenteAte: null },
  situacao: 'ativa',
  sindicatoLaboral: id,
  alimentacao: [REGRA],
  ...mais,
})

describe('a convenção que decide', () => {
  const doRio = politica('rio', { municipios: ['Rio de Janeiro'] })
  const doEstado = politica('estado')
  const acordo = politica('acordo', { instrumento: 'ACT', empresaIds: ['e1'] })
  const velha = politica('velha', {
    sindicatoLaboral: 'rio',
    municipios: ['Rio de Janeiro'],
    vigenteDe: '2025-01-01',
    substituidaPor: { id: 'rio', aPartirDe: '2026-01-01' },
  })
  test.each([
    ['a do município, antes da do estado', [doEstado, doRio], {}, 'rio', 'ok'],
    ['a do estado, sem nenhuma do município', [doEstado], {}, 'estado', 'ok'],
    [
      'o acordo da empresa, ainda que o posto tenha escolhido',
      [doRio, acordo],
      { escolhidaConvencaoId: 'x' },
      'acordo',
      'ok',
    ],
    ['não o acordo de outra empresa', [doRio, acordo], { empresaId: 'e2' }, 'rio', 'ok'],
    ['a versão do dia', [velha, doRio], { data: '2025-12-31' }, 'velha', 'ok'],
    ['nenhuma, entre duas diferentes', [doEstado, politica('outra')], {}, undefined, 'ambigua'],
    [
      'a escolhida no posto, entre duas',
      [doEstado, politica('outra', { convencaoId: 'x' })],
      { escolhidaConvencaoId: 'x' },
      'outra',
      'ok',
    ],
    ['nunca um rascunho', [politica('r', { situacao: 'rascunho' })], {}, undefined, 'sem-politicas'],
    ['nenhuma, antes do começo', [doRio], { data: '2025-12-31' }, undefined, 'fora-da-vigencia'],
    ['nenhuma, noutro estado', [doRio], { local: { uf: 'SP', municipio: 'Santos' } }, undefined, 'sem-politica'],
  ])('%s', (_, politicas, mais, id, motivo) => {
    const escolha = escolherPolitica({
      politicas,
      categoria: 'vigilancia',
      local: { uf: 'RJ', municipio: 'RIO DE JANEIRO' },
      empresaId: 'e1',
      data: '2026-06-01',
      ...mais,
    })
    expect([escolha.politica?.id, escolha.motivo]).toEqual([id, motivo])
  })
})

describe('um dia de trabalho', () => {
  const noPosto = { foraPelaAdmissao: false, refeitorio: false, concedeComRefeitorio: false }
  const contar = (regra: Partial<RegraBeneficio>, minutos: number | null, mais = {}) => {
    const contagem = contagemVazia()
    contarPlantao(contagem, { ...REGRA, ...regra }, minutos, { ...noPosto, ...mais })
    return contagem.vales
  }
  test.each([
    ['de 6 horas não dá vale', { jornadaMinimaMin: 360 }, 360, {}, 0],
    ['de 6 horas e um minuto dá', { jornadaMinimaMin: 360 }, 361, {}, 1],
    ['dentro da tolerância dá um só', { valeExtraAcimaDeMin: 720 }, 730, {}, 1],
    ['além dela dá dois', { valeExtraAcimaDeMin: 720 }, 731, {}, 2],
    ['sem tolerância, um minuto basta', { valeExtraAcimaDeMin: 720, valeExtraToleranciaMin: 0 }, 721, {}, 2],
    ['com refeição do cliente não dá', { refeitorioDoTomador: 'dispensa' as const }, 660, { refeitorio: true }, 0],
    [
      'a não ser que a empresa conceda',
      { refeitorioDoTomador: 'dispensa' as const },
      660,
      { refeitorio: true, concedeComRefeitorio: true },
      1,
    ],
  ])('%s', (_, regra, minutos, mais, vales) => expect(contar(regra, minutos, mais)).toBe(vales))
})

describe('a compra do mês de um vigilante', () => {
  const config: ParametrosDoDp = { ...PARAMETROS_DO_DP_PADRAO, politicasBeneficio: [politica('CCT')] }
  const posto = { id: 'p', nome: 'Portaria', clienteId: 'c', uf: 'RJ', municipio: 'Niterói' } satisfies Posto
  const escala: Lotacao = { id: 'l', funcionarioId: 'f', postoId: 'p', tipoJornada: '12x36', diaBase: '2026-06-01' }
  const ANA: Funcionario = { id: 'f', nome: 'Ana', cargo: 'Vigilante', usaVR: true, perfilBeneficioId: 'vigilante' }
  const ferias = { id: 'x', funcionarioId: 'f', inicio: '2026-06-01', fim: '2026-06-10', status: 'Programada' }
  const comprar = (ficha: Partial<Funcionario> = {}, opcoes: object = {}, ajustes: Partial<ParametrosDoDp> = {}) => {
    const pedido = { competencia: '2026-06', posto, escala, ferias: [], ocorrencias: [] }
    const parametros = { ...config, ...ajustes }
    const calendario = calendarioDoPosto(posto, parametros)
    return calcularCompraDoMes({ ...ANA, ...ficha }, parametros, { ...pedido, calendario, ...opcoes }, fonteDaBase())
  }
  test.each([
    ['15 plantões', {}, {}, 15],
    ['sem os dias de férias', {}, { ferias: [ferias] }, 10],
    ['da admissão em diante', { admissao: '2026-06-20' }, {}, 5],
    ['até a saída', { desligamentoEm: '2026-06-05' }, {}, 3],
    [
      'com o atestado já lançado',
      {},
      { ocorrencias: [{ data: '2026-06-01', dataFim: '2026-06-03', status: 'Atestado' }] },
      13,
    ],
    ['sem os dias de escala zerada', {}, { escala: { ...escala, escalaZerada: [{ inicio: '2026-06-11' }] } }, 5],
    [
      'cada dia pela jornada dele',
      {},
      {
        escala: { ...escala, jornadasAnteriores: [{ ate: '2026-06-06', tipoJornada: '24x48', diaBase: '2026-06-02' }] },
      },
      14,
    ],
    ['a falta não se prevê', {}, { ocorrencias: [{ data: '2026-06-01', status: 'Falta' }] }, 15],
  ])('%s', (_, ficha, opcoes, vales) =>
    // O desconto escolhido passa do teto da convenção: vale o teto.
    expect(comprar(ficha, opcoes).vr).toMatchObject({
      vales,
      brutoCentavos: vales * 3000,
      descontoCentavos: vales * 600,
    }),
  )

  test('o posto pode pagar mais que a convenção, nunca menos nem dez vezes mais', () => {
    const pagando = (valorCentavos: number) => {
      const linha = { categoria: 'vigilancia', tipo: 'VR', motivo: 'contrato', vigenteDe: '2026-01-01', valorCentavos }
      return comprar({}, { posto: { ...posto, valeAcimaDaConvencao: [linha] } }).vr.valorUnitarioCentavos
    }
    expect([3500, 2000, 35_000].map(pagando)).toEqual([3500, 3000, 3000])
  })

  test('sem convenção vale o perfil; sem escala, os dias dele, na proporção do mês', () => {
    const semPolitica = { politicasBeneficio: [] }
    expect(comprar({}, {}, semPolitica)).toMatchObject({
      politica: { recuo: true },
      vr: { vales: 15, descontoCentavos: 9000 },
    })
    const estimada = comprar({ admissao: '2026-06-16' }, { escala: null }, semPolitica)
    expect(estimada.vr.vales).toBe(8)
    expect(estimada.avisos[0]).toContain('ESTIMADOS')
  })

  test.each([
    ['2026-06', { admissao: '2026-06-20' }, 11_000, '11 de 30 dias de vínculo (admitido em 20/06/2026)'],
    ['2026-07', { desligamentoEm: '2026-07-10' }, 9677, '10 de 31 dias de vínculo (desligado em 10/07/2026'],
    ['2026-07', { admissao: '2026-07-01' }, 30_000, 'valor fixo por mês = '],
  ])('VA do mês proporcional em %s: %o', (competencia, ficha, bruto, conta) => {
    const perfil = {
      id: 'vigilante',
      nome: 'Vigilante',
      vaValorCentavos: 30_000,
      regras: { vaMensalProporcional: true },
    }
    const { va } = comprar(ficha, { competencia }, { politicasBeneficio: [], perfis: [perfil] })
    expect(va.brutoCentavos).toBe(bruto)
    expect(va.explicacao[0]).toContain(conta)
  })

  test('um zero com conserto diz os passos; um mês de férias, não', () => {
    const semVA = comprar().va
    expect([semVA.foraMotivo, travaDoBeneficio('VA', semVA, 'Vigilante')?.passos.length]).toEqual([
      'convencao-nao-preve',
      2,
    ])
    const deFerias = comprar({}, { ferias: [{ ...ferias, fim: '2026-06-30' }] }).vr
    expect(deFerias.foraPorque).toContain('férias')
    expect(travaDoBeneficio('VR', deFerias, 'Vigilante')).toBeNull()
  })
})
