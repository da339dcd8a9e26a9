/*
 * Checks food and transport benefits from the choice of an agreement to the month's purchase. The
 * first groups call the policy choice and the shift count directly; the last runs the whole
 * calculation for one guard in June 2026 through a helper whose three arguments override the
 * employee, the request and the parameters. Expected amounts are in centavos and follow from the
 * fixtures, so changing a shared date or value moves many results at once.
 */
import { describe, expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { lerParaResolver } from '@/data/gravacao/paraResolver'
import { lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { calcularCompraDoMes } from '../compraDeBeneficio'
import type { PoliticaBeneficio, RegraBeneficio } from '../tipos'
import { contagemVazia, contarPlantao } from './contagem'
import { escolherPolitica } from './escolha'
import { valesDeAlimentacao } from './vales'

/**
 * The chosen 25% is above the 20% ceiling on purpose, so tests built on this rule expect 600 off
 * each 3000.
 */
const REGRA: RegraBeneficio = {
  id: 'r',
  tipo: 'VR',
  nome: 'Tíquete',
  valorCentavos: 3000,
  unidade: 'plantao',
  clausula: 'cl. 1',
  desconto: { modo: 'ate', percentual: 20, aplicadoPct: 25, arredondamento: 'comercial', clausula: 'cl. 2' },
}
/**
 * The id also fills the name and the union, so two policies with different ids belong to different
 * unions unless a test says otherwise.
 */
const politica = (id: string, mais: Partial<PoliticaBeneficio> = {}): PoliticaBeneficio => ({
  id,
  nome: id,
  categoria: 'vigilancia',
  uf: 'RJ',
  municipios: [],
  vigenteDe: '2026-01-01',
  vigenteAte: null,
  situacao: 'ativa',
  sindicatoLaboral: id,
  alimentacao: [REGRA],
  ...mais,
})

describe('a convenção que decide', () => {
  const doRio = politica('rio', { municipios: ['Rio de Janeiro'] })
  const doEstado = politica('estado')
  const acordo = politica('acordo', { instrumento: 'ACT', empresaIds: ['e1'] })
  // Shares the union of "rio" and has no end date of its own; what ends it is the replacement on
  // 2026-01-01, so it still answers on 2025-12-31.
  const velha = politica('velha', {
    sindicatoLaboral: 'rio',
    municipios: ['Rio de Janeiro'],
    vigenteDe: '2025-01-01',
    substituidaPor: { id: 'rio', aPartirDe: '2026-01-01' },
  })
  // Columns: case name, policies on offer, changes to the request, expected id and expected
  // reason.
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
    // The town is in capitals here and in mixed case in the policy, so these rows also need a
    // match that ignores case. The changes are spread last to win over the defaults.
    const escolha = escolherPolitica({
      politicas,
      categoria: 'vigilancia',
      local: { uf: 'RJ', municipio: 'RIO DE JANEIRO' },
      empresaId: 'e1',
      data: '2026-06-01',
      ...mais,
    })
    // The reason is compared along with the id, because an undefined policy alone would not tell
    // an ambiguous choice from an expired one.
    expect([escolha.politica?.id, escolha.motivo]).toEqual([id, motivo])
  })
})

describe('um dia de trabalho', () => {
  const noPosto = { foraPelaAdmissao: false, refeitorio: false, concedeComRefeitorio: false }
  // The extra fields are spread into both the shift and the post's conditions, so a row can set
  // reservaLiberada or refeitorio without saying which object it belongs to.
  const contar = (regra: Partial<RegraBeneficio>, minutos: number | null, mais = {}) => {
    const contagem = contagemVazia()
    contarPlantao(contagem, { ...REGRA, ...regra }, { data: null, minutos, ...mais }, { ...noPosto, ...mais })
    return contagem.vales
  }
  // Rows sit on either side of each limit. The minimum itself gives nothing: 360 fails and 361
  // passes. With no tolerance given, 730 still gives one voucher and 731 gives two, so the default
  // is 10 minutes above 720; an explicit 0 must be respected, not replaced by that default.
  test.each([
    ['de 6 horas não dá vale', { jornadaMinimaMin: 360 }, 360, {}, 0],
    ['de 6 horas e um minuto dá', { jornadaMinimaMin: 360 }, 361, {}, 1],
    ['dentro da tolerância dá um só', { valeExtraAcimaDeMin: 720 }, 730, {}, 1],
    ['além dela dá dois', { valeExtraAcimaDeMin: 720 }, 731, {}, 2],
    ['sem tolerância, um minuto basta', { valeExtraAcimaDeMin: 720, valeExtraToleranciaMin: 0 }, 721, {}, 2],
    ['com refeição do cliente não dá', { refeitorioDoTomador: 'dispensa' as const }, 660, { refeitorio: true }, 0],
    ['de reserva liberada não dá', { reservaLiberadaSemVale: true }, 660, { reservaLiberada: true }, 0],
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
  // 12x36 from the 1st puts the shifts on the odd days of June, 1 to 29, which makes 15. Most day
  // counts below start from this.
  const escala: Lotacao = { id: 'l', funcionarioId: 'f', postoId: 'p', tipoJornada: '12x36', diaBase: '2026-06-01' }
  const ANA: Funcionario = { id: 'f', nome: 'Ana', cargo: 'Vigilante', usaVR: true, perfilBeneficioId: 'vigilante' }
  const ferias = { id: 'x', funcionarioId: 'f', inicio: '2026-06-01', fim: '2026-06-10', status: 'Programada' }
  // Options come last in the request and can replace the post, the schedule, the month or even the
  // calendar. The calendar itself is built from the shared post, so a test that changes the post's
  // town keeps the original holidays unless it passes its own.
  const comprar = (ficha: Partial<Funcionario> = {}, opcoes: object = {}, ajustes: Partial<ParametrosDoDp> = {}) => {
    const pedido = { competencia: '2026-06', posto, escala, ferias: [], ocorrencias: [] }
    const parametros = { ...config, ...ajustes }
    const calendario = calendarioDoPosto(posto, parametros)
    return calcularCompraDoMes({ ...ANA, ...ficha }, parametros, { ...pedido, calendario, ...opcoes }, fonteDaBase())
  }
  // Counts on odd days: holidays from the 1st to the 10th remove five, admission on the 20th
  // leaves 21 to 29, and leaving on the 5th leaves 1, 3 and 5. A medical note for the 1st to the
  // 3rd removes two. With the earlier 24x48 schedule, the 2nd and 5th count up to the 6th, then
  // twelve odd days from the 7th, hence 14. An absence on the 1st removes nothing from the
  // purchase.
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
      dias: vales,
      carregarCentavos: vales * 3000,
      coparticipacaoCentavos: vales * 600,
    }),
  )

  // Odd days up to the 15th are 8 and from the 17th on are 7, so the VR adds 8 × 4000 and 7 ×
  // 3000, with 20% taken from each part. The VA is 15 × 1000, and its fixed 5000 must not be
  // charged again for the second agreement, which would make 10,000.
  test('quem muda de convenção no dia 16 tem cada refeição pela do seu dia, e o desconto fixo do perfil uma vez só', () => {
    const deAntes = politica('SP', { uf: 'SP', alimentacao: [{ ...REGRA, valorCentavos: 4000 }] })
    const perfil = { id: 'p', nome: 'P', vaValorCentavos: 1000, vaUnidade: 'dia' as const }
    const { vr, va } = comprar(
      { perfilBeneficioId: 'p', usaVA: true },
      { postoEm: (dia: string) => (dia < '2026-06-16' ? { ...posto, id: 'santos', uf: 'SP' } : posto) },
      {
        politicasBeneficio: [politica('CCT'), deAntes],
        perfis: [{ ...perfil, vaDesconto: { base: 'fixo', pct: null, fixoCentavos: 5000 } }],
      },
    )
    expect(vr).toMatchObject({
      dias: 15,
      carregarCentavos: 8 * 4000 + 7 * 3000,
      coparticipacaoCentavos: 8 * 800 + 7 * 600,
    })
    expect(va).toMatchObject({ dias: 15, carregarCentavos: 15_000, coparticipacaoCentavos: 5000 })
  })

  test('o posto pode pagar mais que a convenção, nunca menos nem dez vezes mais', () => {
    const pagando = (valorCentavos: number) => {
      const linha = { categoria: 'vigilancia', tipo: 'VR', motivo: 'contrato', vigenteDe: '2026-01-01', valorCentavos }
      return comprar({}, { posto: { ...posto, valeAcimaDaConvencao: [linha] } }).vr.valorDiaCentavos
    }
    // 3500 is accepted. 2000 is below the guaranteed 3000 and 35,000 is above ten times it, so
    // both fall back to 3000.
    expect([3500, 2000, 35_000].map(pagando)).toEqual([3500, 3000, 3000])
  })

  test('sem convenção vale o perfil; sem escala, os dias dele, na proporção do mês', () => {
    const semPolitica = { politicasBeneficio: [] }
    // With no policy at all the result is marked as a fallback, and the profile gives the same 20%
    // in total: 15 × 600 = 9000.
    expect(comprar({}, {}, semPolitica)).toMatchObject({
      politica: { recuo: true },
      vr: { dias: 15, coparticipacaoCentavos: 9000 },
    })
    // Without a schedule the days are estimated and scaled to the 15 of 30 days since admission,
    // which gives 8. The first warning has to say that they are an estimate.
    const estimada = comprar({ admissao: '2026-06-16' }, { escala: null }, semPolitica)
    expect(estimada.vr.dias).toBe(8)
    expect(estimada.dias.avisos[0]).toContain('ESTIMADOS')
  })

  // 30,000 × 11 / 30 is exactly 11,000, and 30,000 × 10 / 31 is 9677.4, rounded to 9677. Admission
  // on the 1st covers the whole month, so the text must be the plain one, without a fraction.
  test.each([
    ['2026-06', { admissao: '2026-06-20' }, 11_000, '11 de 30 dias de vínculo (admitido em 20/06/2026)'],
    ['2026-07', { desligamentoEm: '2026-07-10' }, 9677, '10 de 31 dias de vínculo (desligado em 10/07/2026'],
    ['2026-07', { admissao: '2026-07-01' }, 30_000, 'valor fixo por mês = '],
  ])('VA do mês proporcional em %s: %o', (competencia, ficha, bruto, conta) => {
    // No vaUnidade is given, which makes the VA monthly; prorating applies to that form only.
    const perfil = {
      id: 'vigilante',
      nome: 'Vigilante',
      vaValorCentavos: 30_000,
      regras: { vaMensalProporcional: true },
    }
    const { va } = comprar(ficha, { competencia }, { politicasBeneficio: [], perfis: [perfil] })
    expect(va.carregarCentavos).toBe(bruto)
    expect(va.explicacao[0]).toContain(conta)
  })

  test('um zero com conserto diz os passos; um mês de férias, não', () => {
    // The agreement here has a VR rule and no VA rule, so the zero can be put right, and the
    // reason must split into a cause and its steps.
    expect(lerParaResolver(comprar().va.foraPorque)).toEqual({
      porque: 'a convenção (CCT) não prevê VA para esta categoria',
      passos: [expect.stringContaining('Se a empresa dá VA'), expect.stringContaining('desmarque')],
    })
    // The policy ended the day before the month began; the last step has to name that end date.
    const acabada = { politicasBeneficio: [politica('CCT', { vigenteAte: '2026-05-31' })] }
    expect(lerParaResolver(comprar({}, {}, acabada).va.foraPorque)?.passos.at(-1)).toBe(
      'Ou, se a que acabou em 31/05/2026 continua a valer, crie dela uma versão que comece até esse dia, com outro fim',
    )
    // A whole month of holidays is a correct zero: the reason is still given, but there is nothing
    // to resolve, hence null.
    const deFerias = comprar({}, { ferias: [{ ...ferias, fim: '2026-06-30' }] }).vr
    expect(deFerias.foraPorque).toContain('férias')
    expect(lerParaResolver(deFerias.foraPorque)).toBeNull()
  })

  // The first argument changes the rule and the second the policy. An alimentacao in the second
  // replaces the rule list altogether, since it is spread later.
  const comRegra = (regra: object, mais: object = {}) => ({
    politicasBeneficio: [politica('CCT', { alimentacao: [{ ...REGRA, ...regra }], ...mais })],
  })

  // Each post alone gives 4 hours, below the 6-hour minimum. On Mondays, Wednesdays and Fridays
  // the two add up to 8 hours, or 480 minutes, and pass it. If the shifts were judged one by one,
  // the result would be zero.
  test('quem divide a semana por dois postos tem vale nos dias em que as horas dos dois, juntas, o dão', () => {
    const meioDia = (postoId: string, horaEntrada: string, horaSaida: string, diasFolga: number[]): Lotacao => ({
      id: postoId,
      funcionarioId: 'f',
      postoId,
      status: 'Ativo',
      tipoJornada: 'Escala Especial',
      horaEntrada,
      horaSaida,
      diasFolga,
    })
    const lotacoes = [
      meioDia('p', '07:00', '11:00', [0, 6]),
      // Só às segundas, quartas e sextas.
      meioDia('q', '13:00', '17:00', [0, 2, 4, 6]),
    ]
    // Both assignments are merged into one schedule for the month before the purchase sees them.
    const doMes = { escala: lotacaoDoMes(lotacoes, { id: 'f' }, '2026-06') }
    // Treze dias compridos, menos o São João de Niterói.
    expect(comprar({}, doMes, comRegra({ jornadaMinimaMin: 360 })).vr.dias).toBe(12)
  })

  // The meal exemption and the 900-minute minimum would wipe out a per-shift rule with 12-hour
  // shifts. They are here to show that a monthly value ignores them.
  const MENSAL = { unidade: 'mes', valorCentavos: 500_00, refeitorioDoTomador: 'dispensa', jornadaMinimaMin: 900 }
  // What matters is having at least one scheduled day, even an estimated one or one covered by
  // holidays. Leaving on 31 May removes them all, and admission on 2019-12-31 misses the rule's
  // start by one day.
  test.each([
    ['fica com refeitório e dias curtos', {}, { posto: { ...posto, refeitorioDoTomador: true } }, 500_00],
    ['fica num mês de férias', {}, { ferias: [{ ...ferias, fim: '2026-06-30' }] }, 500_00],
    ['fica com os dias estimados', {}, { escala: null }, 500_00],
    ['não vem para quem já saiu', { desligamentoEm: '2026-05-31' }, {}, 0],
    ['nem com os dias estimados', { desligamentoEm: '2026-05-31' }, { escala: null }, 0],
    ['nem para quem entrou antes da regra', { admissao: '2019-12-31' }, {}, 0],
  ])('o valor por mês %s', (_, ficha, opcoes, centavos) => {
    const ajustes = comRegra({ ...MENSAL, admitidosAPartirDe: '2020-01-01' })
    expect(comprar(ficha, opcoes, ajustes).vr.carregarCentavos).toBe(centavos)
  })

  // 4.1 has no exact binary form, so a plain product rounded down could lose a centavo; 50,000 at
  // 4.1% has to give 2050, not 2049.
  test('4,1% de 500,00, para baixo, são 20,50', () => {
    const desconto = { modo: 'fixo', percentual: 4.1, arredondamento: 'paraBaixo', clausula: 'cl. 2' }
    const { vr, alimentacao } = comprar({}, {}, comRegra({ ...MENSAL, desconto }))
    // The policy does not confirm its rounding, so the result is flagged as a default and the
    // sentence carries the same caution.
    expect(alimentacao.arredondamentoPadrao).toBe(true)
    expect(vr.explicacao).toEqual([
      'VR — Tíquete · CCT: valor fixo mensal de R$ 500,00 (cl. 1); desconto de 4,1% = R$ 20,50 (cl. 2; arredondamento para baixo — padrão, a confirmar com o contador) → R$ 479,50 líquido para a pessoa',
    ])
  })

  // Takes the id that the employee's record points to, so passing it in perfis replaces the
  // profile she uses.
  const COM_VT = { id: 'vigilante', nome: 'Vigilante', vtValorDiaCentavos: 20_00 }
  // April still uses the salary from before the raise: 6% of 2000.00 is 120.00, and from May 6% of
  // 2400.00 is 144.00. A profile with no discount gives zero, until the agreement's 5% clause
  // overrides it with 120.00.
  test('o teto do transporte é o do salário do mês, e a cláusula vale mais que a regra do perfil', () => {
    const aumento = {
      id: 'a',
      aPartirDe: '2026-05-01',
      muda: { salarioCentavos: 2400_00 },
      antes: { salarioCentavos: 2000_00 },
    }
    const ficha = { salarioCentavos: 2400_00, vigenciasContratuais: [aumento] } as unknown as Funcionario
    const desconto = (competencia: string, ajustes: object) =>
      comprar(ficha, { competencia }, { perfis: [COM_VT], ...ajustes }).vt.descontoCentavos
    expect([desconto('2026-04', {}), desconto('2026-05', {})]).toEqual([120_00, 144_00])
    const perfis = [{ ...COM_VT, vtDesconto: { base: 'nenhum' } }]
    const comClausula = comRegra({}, { vt: { descontoPct: 5, clausula: 'cl. 9' } })
    expect([desconto('2026-05', { perfis }), desconto('2026-05', { perfis, ...comClausula })]).toEqual([0, 120_00])
  })

  // From the 16th to the 30th is 15 of 30 days, so the 120.00 ceiling halves to 60.00. The setting
  // is kept per company: turned on for e2, it leaves an employee of e1 with the full ceiling.
  test('quem entra no dia 16 tem meio teto, se a empresa o mede nos dias de vínculo', () => {
    const ficha = { salarioCentavos: 2000_00, admissao: '2026-06-16', empresaId: 'e1' }
    const desconto = (empresa: string) =>
      comprar(ficha, {}, { perfis: [COM_VT], tetoVtProporcionalPorEmpresa: { [empresa]: true } }).vt.descontoCentavos
    expect([desconto('e1'), desconto('e2')]).toEqual([60_00, 120_00])
  })

  // Three zeros that look alike need different words: no route at all, a route whose fare is zero,
  // and a priced route for someone admitted after the month.
  test.each([
    [{}, 'sem rota traçada'],
    [{ valeTransporte: { trechos: [{ tarifaCentavos: 0, viagensDia: 2 }] } }, 'a rota está traçada'],
    [
      { valeTransporte: { trechos: [{ tarifaCentavos: 470, viagensDia: 2 }] }, admissao: '2026-07-01' },
      'antes da admissão',
    ],
  ])('o transporte zerado diz por quê: %j', (ficha, frase) =>
    expect(comprar(ficha as Funcionario, {}, { perfis: [] }).vt.foraPorque).toContain(frase),
  )

  // The priced leg still counts, 470 × 2 = 940, and the warning must name just the leg without a
  // fare.
  test('o trecho sem tarifa, ao lado de um que a tem, não fica por pagar sem que ninguém o diga', () => {
    const trecho = (descricao: string, tarifaCentavos: number) => ({
      id: descricao,
      descricao,
      tarifaCentavos,
      viagensDia: 2,
    })
    const ficha = { valeTransporte: { trechos: [trecho('483', 470), trecho('Trem', 0)] } } as unknown as Funcionario
    const { valorDiaCentavos, avisos } = comprar(ficha, {}, { perfis: [] }).vt
    expect(valorDiaCentavos).toBe(940)
    expect(avisos.filter(aviso => aviso.includes('sem tarifa'))).toEqual([expect.stringContaining('"Trem"')])
  })

  // Remote work on Mondays meets the odd-day schedule on the 1st, 15th and 29th, so the VR falls
  // to 12 while the VA keeps 15.
  test('o VA que fica no dia em que o VR cai conta-se à parte, também nos plantões feitos', () => {
    const remota = { regime: 'hibrido', diasDaSemana: [1], de: '2026-06-01' }
    const ficha = { trabalhoRemoto: remota, descontoDoDiaDaPessoa: { motivos: { remoto: { vr: false, va: true } } } }
    const ajustes = comRegra({}, { alimentacao: [REGRA, { ...REGRA, tipo: 'VA' }] })
    const compra = comprar(ficha as unknown as Funcionario, {}, ajustes)
    expect([compra.vr.dias, compra.va.dias]).toEqual([12, 15])
    // With worked shifts supplied, the schedule no longer sets the count, but a day that lost the
    // VR still loses it: the 1st drops out for VR, leaving 2, and VA keeps all 3. The 2nd counts
    // although it was not scheduled, because it was worked.
    const { vr, va } = valesDeAlimentacao({
      ...compra,
      posto,
      minutosPorPlantao: () => null,
      ficha: { salarioBaseCentavos: null },
      plantoesTrabalhados: ['2026-06-01', '2026-06-02', '2026-06-03'].map(data => ({ data, minutos: 660 })),
    })
    expect([vr.vales, va.vales]).toEqual([2, 3])
  })

  // The length can come as a number, a function, null or not at all. Exactly 360 is too short, 361
  // is enough, and an unknown length is not treated as short.
  test.each([
    ['em número', { minutosPorPlantao: 360 }, 0],
    ['dia a dia', { minutosPorPlantao: () => 361 }, 15],
    ['que não se sabe', { minutosPorPlantao: null }, 15],
    ['que ninguém diz', {}, 15],
  ])('o tamanho do plantão %s confere-se com a jornada mínima', (_, minutos, vales) => {
    // The part-time clause is turned on so that the reduced-hours note also has to cope with these
    // forms of the length.
    const compra = comprar({}, {}, comRegra({ jornadaMinimaMin: 360, tempoParcialIntegral: true }))
    const ficha = { salarioBaseCentavos: null }
    expect(valesDeAlimentacao({ ...compra, ...minutos, posto, ficha }).vr.vales).toBe(vales)
  })

  // The company's own agreement wins even when it pays 2500 against 3000; the difference is
  // reported, not corrected.
  test('o acordo que paga menos vale, com um aviso', () => {
    const acordo = politica('ACT', {
      instrumento: 'ACT',
      empresaIds: ['e1'],
      alimentacao: [{ ...REGRA, valorCentavos: 2500 }],
    })
    const compra = comprar({ empresaId: 'e1' }, {}, { politicasBeneficio: [politica('CCT'), acordo] })
    expect(compra.vr.valorDiaCentavos).toBe(2500)
    expect(compra.politica.avisos).toEqual([
      expect.stringContaining('R$ 25,00 de VR por plantão, MENOS que a convenção'),
    ])
  })

  // Broken entries sit beside valid ones in the same lists: the valid rule and the valid holidays
  // must still count, giving 15 - 5 = 10 days.
  test('o que não se lê fica de fora, com a sua frase', () => {
    const torta = { alimentacao: [null, { ...REGRA, valorCentavos: '3000' }, REGRA], tratamento: { ferias: null } }
    const politicasBeneficio = [
      null,
      { ...politica('Sem lugar'), municipios: undefined },
      { ...politica('CCT'), ...torta },
    ]
    const opcoes = { posto: { ...posto, valeAcimaDaConvencao: [null] }, ferias: [null, ferias], ocorrencias: [null] }
    const compra = comprar({ trabalhoRemoto: 'sim' as never }, opcoes, { politicasBeneficio } as never)
    expect(compra.vr.dias).toBe(10)
    // Exact counts, so that a warning lost or repeated in any of the three places fails the test.
    expect([compra.politica, compra.dias, compra.alimentacao].map(({ avisos }) => avisos.length)).toEqual([1, 1, 4])
    // A month that cannot be read gives zero instead of throwing.
    expect(comprar({}, { competencia: 'junho' }).vr.carregarCentavos).toBe(0)
  })

  // The leg holds only a reference to the fare table, so an unreadable price there has to be
  // reported from the table's side.
  const naTabela = { valeTransporte: { trechos: [{ id: 't', tarifaId: 'o', viagensDia: 2 }] } }
  // Each row puts a numeric string where a number belongs. Such text is not converted in silence,
  // however readable it looks: the warning has to name its source.
  test.each([
    ['da tarifa "Ônibus"', naTabela, { tarifasVT: [{ id: 'o', nome: 'Ônibus', valorCentavos: '470' }] }],
    ['da integração "Duas"', naTabela, { integracoesVT: [{ nome: 'Duas', tetoCentavos: '855' }] }],
    ['O VT do perfil', {}, { perfis: [{ ...COM_VT, vtValorDiaCentavos: '940' }] }],
    ['VA do perfil', {}, { perfis: [{ ...COM_VT, vaValorCentavos: '30000' }] }],
    ['escolhido ("15")', {}, comRegra({ desconto: { ...REGRA.desconto, aplicadoPct: '15' } })],
  ])('um texto no lugar de um número nunca passa calado: %s', (frase, ficha, ajustes) => {
    const { vt, alimentacao } = comprar(ficha as Funcionario, {}, ajustes as never)
    // Transport and food warnings are joined because the rows differ in which of the two lists
    // receives the message.
    expect([...vt.avisos, ...alimentacao.avisos].join()).toContain(frase)
  })
})
