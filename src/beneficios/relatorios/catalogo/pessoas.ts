/*
 * Builds three reports about people: joiners and leavers, gaps in the transport voucher
 * registration, and days taken out of the purchase. The first two start from the staff records
 * chosen by fichasDoFiltro, and the first then matches each contract with the facts bought for it.
 * The third reads only the facts, with no staff records. Some highlights recognise rows by their
 * text, so wording and counting have to change together.
 */
import { estaAtivaEm, situacaoNaData } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { cartoesAtivos } from '../../transporte/cartoes'
import { lugaresDe, postosDasPessoas } from '../base'
import { datasDaFicha, SEM_CARGO } from '../fatos'
import { noPeriodo, passaNoMovimento, passaNosFiltros, semAplicar } from '../filtros'
import type { ContextoDoRelatorio, FatoDoRelatorio, Montador } from '../tipos'
import { COMPETENCIA, coluna, contagem, PESSOA, somada, somar } from './pecas'

const LOTACAO = coluna('posto', 'Lotação')

/** Quem trabalha por diária e quem nem chegou a entrar não recebem vale. */
function fichasDoFiltro({ base, filtros }: ContextoDoRelatorio) {
  const lugar = lugaresDe(base)
  const lotacoes = postosDasPessoas(base)
  // The flatMap filters and converts in one pass: an empty array drops the person and an object
  // adds one row.
  return base.funcionarios.flatMap(ficha => {
    const [{ id, nome, cpf, cargo, empresaId }, onde] = [ficha, lugar(lotacoes.get(ficha.id))]
    if (ehFreelancer(ficha) || ficha.contratacaoCancelada) return []
    // A missing role is replaced by SEM_CARGO before the filter runs, so people without one can be
    // matched under that name.
    if (!passaNosFiltros({ ...onde, nome, cpf, cargo: cargo || SEM_CARGO, empresaId }, filtros)) return []
    return { id, ficha, pessoa: nome || 'Pessoa sem nome', posto: onde.postoNome }
  })
}

/**
 * Distinct months in calendar order. Sorting happens on the raw year-month, before mesBr turns it
 * into display text, so callers can take [0] as the first month and at(-1) as the last.
 */
const mesesDe = (fatos: readonly FatoDoRelatorio[]) => [...new Set(fatos.map(f => f.competencia))].sort().map(mesBr)

/**
 * The sentence starting with "Atenção:" is also a marker: movimentacao counts rows by that prefix.
 */
function efeitoDaSaida(dia: Dia, fatos: readonly FatoDoRelatorio[]): string {
  // Only months after the one of departure count as bought too late. For someone who left on
  // 2025-03-10 the cut is 2025-03, so an order for 2025-04 is flagged and the one for March isn't.
  const depois = fatos.filter(({ competencia }) => competencia > dia.slice(0, 7))
  const carregado = somar(depois, 'efetivoCentavos')
  // Months in which nothing was loaded, such as those fully covered by a settlement, are kept out
  // of the warning's list.
  const meses = mesesDe(depois.filter(({ efetivoCentavos }) => efetivoCentavos > 0))
  if (carregado > 0)
    return `Atenção: comprado para ${meses.join(', ')} depois de sair — ${formatarCentavos(carregado)}.`
  return fatos.length
    ? `Saiu em ${diaBr(dia)}; nos pedidos até ${mesesDe(fatos).at(-1)}. O que sobrou no cartão está no extrato da conta corrente.`
    : `Saiu em ${diaBr(dia)}; não estava em pedido do período.`
}

/**
 * Having any fact is what counts as having entered an order; the sentence names the earliest
 * month.
 */
const efeitoDaAdmissao = (dia: Dia, fatos: readonly FatoDoRelatorio[]): string =>
  fatos.length
    ? `Admitido em ${diaBr(dia)}; entrou no pedido de ${mesesDe(fatos)[0]}.`
    : `Admitido em ${diaBr(dia)} e fora de todo pedido do período — confira se recebeu o vale (pedido complementar).`

/**
 * Not using VT takes precedence over the cards, even when active ones exist. The exact text "Sem
 * cartão" is compared again in the highlights of movimentacao.
 */
function cartaoDe({ usaVT, valeTransporte }: Funcionario): string {
  const { length } = cartoesAtivos(valeTransporte?.cartoes)
  if (!usaVT) return 'não usa VT'
  return length ? `${length} cartão(ões)` : 'Sem cartão'
}

/** Quem foi readmitido entrou e saiu mais de uma vez. */
const contratosDe = (ficha: Funcionario): Funcionario[] => [
  ...(ficha.contratosAnteriores ?? []).map(({ admissao, desligamentoEm }) => ({ ...ficha, admissao, desligamentoEm })),
  ficha,
]

export const movimentacao: Montador = contexto => {
  const { todos, filtros } = contexto
  // Without a choice in the filter, the report falls back to 'movimentados' instead of listing
  // people with no movement.
  const movimento = { ...filtros, movimento: filtros.movimento || 'movimentados' }
  // Starts from all the facts and applies only benefit and operator, because the people were
  // already chosen by their records. Using the filtered facts could hide a purchase and make the
  // effect sentence say the person was in no order.
  const compras = agruparPor(
    todos.fatos.filter(({ beneficio, operadora }) => passaNosFiltros({ beneficio, operadora }, filtros)),
    ({ funcionarioId }) => funcionarioId,
  )
  // Each contract is tested separately, so a rehired person can have one row for leaving and
  // another for coming back.
  const linhas = fichasDoFiltro(contexto)
    .flatMap(linha => contratosDe(linha.ficha).map(ficha => ({ ...linha, ficha })))
    .filter(({ ficha }) => passaNoMovimento(datasDaFicha(ficha), movimento))
    .map(({ id, ficha, pessoa, posto }) => {
      const { admissao, desligamento } = datasDaFicha(ficha)
      // The admission date ties a purchase to its contract. Without this check, what was bought
      // under the new contract would appear as bought after leaving the old one.
      const fatos = (compras.get(id) ?? []).filter(fato => fato.admissao === admissao)
      const entrou = noPeriodo(admissao, filtros)
      const saiu = noPeriodo(desligamento, filtros)
      // When both dates fall in the period, the departure decides the date shown and the effect
      // sentence, while tipo still mentions both.
      const data = (saiu ? desligamento : admissao)!
      return {
        pessoa,
        posto,
        data,
        cartao: cartaoDe(ficha),
        comprado: somar(fatos, 'efetivoCentavos'),
        tipo: entrou ? `Admitido${saiu ? ' e desligado' : ''}` : 'Desligado',
        efeito: (saiu ? efeitoDaSaida : efeitoDaAdmissao)(data, fatos),
      }
    })
    .sort((a, b) => a.data.localeCompare(b.data) || compararTexto(a.pessoa, b.pessoa))
  // The first two highlights are counted by exclusion, so a row "Admitido e desligado" enters both
  // and their sum can exceed the number of rows.
  return {
    titulo: 'Admitidos e desligados no período',
    colunas: [
      PESSOA,
      LOTACAO,
      coluna('tipo', 'Movimento'),
      coluna('data', 'Data', 'data'),
      coluna('cartao', 'Cartão de VT'),
      somada('comprado', 'Comprado no período'),
      coluna('efeito', 'A compra acompanhou?'),
    ],
    linhas,
    destaques: [
      contagem('Admitidos', linhas.filter(({ tipo }) => tipo !== 'Desligado').length),
      contagem('Desligados', linhas.filter(({ tipo }) => tipo !== 'Admitido').length),
      contagem('Comprados depois de sair', linhas.filter(({ efeito }) => efeito.startsWith('Atenção:')).length),
      contagem('Usam VT e estão sem cartão', linhas.filter(({ cartao }) => cartao === 'Sem cartão').length),
    ],
    avisos: [],
    ignora: semAplicar('convencao', 'escala', 'situacao', 'divergencia'),
    vazio: 'Ninguém foi admitido ou desligado neste período (no filtro).',
  }
}

/**
 * Each entry pairs a text with a test on the staff record, and a truthy result means the gap
 * exists. The part before " (" becomes the highlight's title, so it must tell the entries apart on
 * its own. A record with no valeTransporte has neither route nor card and gets both of the first
 * two gaps.
 */
const PENDENCIAS: [texto: string, tem: (ficha: Funcionario) => unknown][] = [
  ['Sem rota de VT', ficha => !ficha.valeTransporte?.trechos?.length],
  ['Sem cartão de transporte', ficha => !cartoesAtivos(ficha.valeTransporte?.cartoes).length],
  ['Rota desatualizada (a casa ou o posto mudou depois do traçado)', ficha => ficha.valeTransporte?.rotaDesatualizada],
  ['Rota nova esperando aprovação do DP', ficha => ficha.valeTransporte?.rotaProposta],
  [
    'Sem salário-base (o teto de 6% fica sem base e a empresa banca o vale inteiro)',
    ficha => !(Number(ficha.salarioCentavos) > 0),
  ],
]

export const pendencias: Montador = contexto => {
  const { base, filtros } = contexto
  const linhas = fichasDoFiltro(contexto)
    .flatMap(({ ficha, pessoa, posto }) => {
      const situacao = situacaoNaData(ficha, base.hoje)
      const vale = ficha.valeTransporte
      // The situation is checked here because fichasDoFiltro doesn't pass it to the filters. It is
      // worked out for today, like the activity test, so the chosen period has no influence on it.
      if (!ficha.usaVT || !estaAtivaEm(ficha, base.hoje) || !passaNosFiltros({ situacao }, filtros)) return []
      // One row per gap, not per person: someone with no route and no salary appears twice, and
      // the highlights count these rows.
      return PENDENCIAS.filter(([, tem]) => tem(ficha)).map(([pendencia]) => ({
        pessoa,
        posto,
        situacao,
        pendencia,
        cargo: ficha.cargo || SEM_CARGO,
        desde: vale?.rotaCalculadaEm,
        resumo: vale?.rotaResumo,
      }))
    })
    .sort((a, b) => compararTexto(a.pendencia, b.pendencia) || compararTexto(a.pessoa, b.pessoa))
  return {
    titulo: 'Pendências de cadastro do vale-transporte',
    colunas: [
      PESSOA,
      LOTACAO,
      coluna('cargo', 'Cargo'),
      coluna('situacao', 'Situação'),
      coluna('pendencia', 'Pendência'),
      coluna('desde', 'Rota traçada em', 'data'),
      coluna('resumo', 'Rota'),
    ],
    linhas,
    destaques: [...agruparPor(linhas, ({ pendencia }) => pendencia.split(' (')[0]!)].map(([pendencia, { length }]) =>
      contagem(pendencia, length),
    ),
    avisos: ['Este relatório lê as fichas de HOJE (não o período): é o que trava ou atrasa a próxima compra.'],
    ignora: semAplicar('de', 'beneficio', 'operadora', 'convencao', 'escala', 'movimento', 'divergencia'),
    vazio: 'Ninguém com pendência de cadastro do vale no filtro.',
  }
}

export const diasRetirados: Montador = ({ fatos }) => {
  // descontosDoMes is read from one fact per person, month and benefit. Someone with two operators
  // for the same benefit has two facts, and reading the list from both would repeat the days.
  const retirados = [...agruparPor(fatos, f => `${f.funcionarioId}|${f.competencia}|${f.beneficio}`).values()]
    .map(([primeiro]) => primeiro!)
    .flatMap(({ nome, competencia, beneficio, postoNome, descontosDoMes }) =>
      descontosDoMes.map(({ rotulo, n }) => ({
        pessoa: nome,
        competencia,
        beneficio: ROTULOS_DOS_BENEFICIOS[beneficio],
        posto: postoNome,
        motivo: rotulo,
        dias: n,
      })),
    )
  // toSorted leaves retirados as it was, so rows and highlights are arranged independently. The
  // highlights show up to four reasons, those with the most days first.
  return {
    titulo: 'Dias retirados da compra, por motivo',
    colunas: [
      PESSOA,
      COMPETENCIA,
      coluna('beneficio', 'Benefício'),
      coluna('posto', 'Posto'),
      coluna('motivo', 'Motivo'),
      somada('dias', 'Dias', 'numero'),
    ],
    linhas: retirados.toSorted((a, b) => compararTexto(a.motivo, b.motivo) || compararTexto(a.pessoa, b.pessoa)),
    destaques: [...agruparPor(retirados, ({ motivo }) => motivo)]
      .map(([motivo, linhas]) => contagem(`Dias retirados — ${motivo}`, somar(linhas, 'dias')))
      .sort((a, b) => b.valor - a.valor)
      .slice(0, 4),
    avisos: [
      'É o que a COMPRA tirou pela escala prevista (congelado no pedido). O que o ponto tirou depois está no Extrato e nas Divergências.',
    ],
    vazio: 'Nenhum dia retirado da compra neste período e filtro.',
  }
}
