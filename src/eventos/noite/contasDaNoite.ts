/*
 * Does the arithmetic of an event night: who takes which contracted line, what is charged, what is
 * paid and what is left. The night's figures and the billing lines both start from
 * distribuirPresencasNasVagas, which ties each attendance to a line of vagas, and read the charge
 * from that line. The forecast works from the roster instead, and fills the lines in roster order.
 * Amounts are in cents and pass through valor before they are added up. No state is kept between
 * calls.
 */
import { compararValores } from '@nuvem/comum/consulta'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { temValorCorrigido } from '../pagamentoDaPresenca'
import type { Escalado, Evento, PrecoDeEvento, Vaga } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { dispensouAEquipe } from './horasDaNoite'
import { valor } from './valores'

export interface ResumoDasVagas {
  ofertadas: number
  preenchidas: number
  vazias: number
  /** O que se cobraria por quem falta. */
  receitaPerdida: number
}

type ComVagas = Pick<Evento, 'vagas'>
type NaVaga = Pick<PresencaDeEvento, 'id' | 'funcao' | 'entradaEm'>

/** Quem chega antes ocupa as vagas antes; quem passa do contratado é cobrado e pago como a primeira linha da função. */
export function distribuirPresencasNasVagas(
  { vagas }: ComVagas,
  presencas: readonly NaVaga[],
): { vagaDaPresenca: Map<string, Vaga | null>; resumoVagas: ResumoDasVagas } {
  // resta counts the places still free, apart from the event's own vagas, which stay untouched.
  // The groups must hold these same objects, because the decrement made through porFuncao is read
  // back through linhas.
  const linhas = (vagas ?? []).map(vaga => ({ vaga, resta: valor(vaga.quantidade) }))
  const porFuncao = agruparPor(linhas, l => l.vaga.funcao)
  // Equal entry times are settled by id, so the order in which the attendances were loaded does
  // not change who gets which line. toSorted leaves the caller's list as it was.
  const emOrdem = presencas.toSorted(
    (a, b) => compararValores(a.entradaEm ?? '', b.entradaEm ?? '') || compararValores(a.id, b.id),
  )
  const vagaDaPresenca = new Map<string, Vaga | null>()
  for (const { id, funcao } of emOrdem) {
    const daFuncao = porFuncao.get(funcao)
    // Lines are tried in the order of vagas. With lines of 2 and 1 places for one function, the
    // first two arrivals take the first line and the third takes the second. A fourth finds
    // nothing free and goes back to the first line without lowering resta.
    const livre = daFuncao?.find(l => l.resta > 0)
    if (livre) livre.resta--
    // null means that the function has no contracted line at all, which is different from having
    // its lines full.
    vagaDaPresenca.set(id, (livre ?? daFuncao?.[0])?.vaga ?? null)
  }
  const ofertadas = somaDe(linhas, l => valor(l.vaga.quantidade))
  // Filled places come from subtracting these, so people beyond the contract are not counted as
  // filling one: 3 offered and 4 arrivals give 3 filled and 0 empty.
  const vazias = somaDe(linhas, l => l.resta)
  return {
    vagaDaPresenca,
    resumoVagas: {
      ofertadas,
      preenchidas: ofertadas - vazias,
      vazias,
      receitaPerdida: somaDe(linhas, l => l.resta * valor(l.vaga.cobradoCentavos)),
    },
  }
}

export interface LinhaDeCobranca {
  funcao: string
  /** Só quando a função tem linhas de preços diferentes. */
  rotulo: string | null
  qtd: number
  unitCentavos: number
  totalCentavos: number
}

/**
 * Charges each person at the price of the line the distribution gave them, multiplied by the
 * people on that line: 2 people at 15000 make 30000. Whoever has no line, or a line without a
 * price, goes to semTarifa; they still count in totalPessoas but add nothing to totalCentavos.
 */
export function linhasDeCobrancaDoEvento<P extends NaVaga>(evento: ComVagas, presencas: readonly P[]) {
  const { vagaDaPresenca } = distribuirPresencasNasVagas(evento, presencas)
  const precos = agruparPor(evento.vagas ?? [], v => v.funcao)
  const temPrecosDiferentes = (funcao: string) =>
    new Set(precos.get(funcao)?.map(v => valor(v.cobradoCentavos))).size > 1
  // Keyed by the Vaga object and not by function, so two lines of one function keep separate
  // counts. This needs the distribution to hand back the same objects that evento.vagas holds.
  const quantos = new Map<Vaga, number>()
  const semTarifa: P[] = []
  for (const presenca of presencas) {
    const vaga = vagaDaPresenca.get(presenca.id)
    if (vaga && valor(vaga.cobradoCentavos) > 0) quantos.set(vaga, (quantos.get(vaga) ?? 0) + 1)
    else semTarifa.push(presenca)
  }
  // Walks evento.vagas and not the counts, so the bill follows the order of the contract; a line
  // that nobody took is left out.
  const linhas = (evento.vagas ?? []).flatMap((vaga): LinhaDeCobranca[] => {
    const qtd = quantos.get(vaga)
    if (!qtd) return []
    const unitCentavos = valor(vaga.cobradoCentavos)
    const rotulo = (temPrecosDiferentes(vaga.funcao) && vaga.rotulo) || null
    return [{ funcao: vaga.funcao, rotulo, qtd, unitCentavos, totalCentavos: unitCentavos * qtd }]
  })
  return { linhas, totalCentavos: somaDe(linhas, l => l.totalCentavos), totalPessoas: presencas.length, semTarifa }
}

/** Quem foi trocado por outro já não ocupa lugar na equipe. */
export const equipeQueConta = ({ escalados }: Pick<Evento, 'escalados'>): Escalado[] =>
  (escalados ?? []).filter(e => !e.substituidoPorNome)

/** Quem ocupa uma vaga: nem quem recusou, nem quem foi trocado. */
export const equipeNasVagas = (evento: Pick<Evento, 'escalados'>): Escalado[] =>
  equipeQueConta(evento).filter(e => e.confirmacao !== 'recusado')

export type PresencasPorEvento = ReadonlyMap<string, readonly PresencaDeEvento[]>

export const indexarPresencasPorEvento = (presencas: readonly PresencaDeEvento[]): PresencasPorEvento =>
  agruparPor(presencas, p => p.eventoId)

/**
 * A justified exit counts as gone even without a time, so the person leaves dentro. concluidos is
 * stricter and asks for saidaEm itself.
 */
const saiu = ({ saidaEm, saidaJustificada }: PresencaDeEvento) => !!saidaEm || !!saidaJustificada

interface NumerosDaFuncao {
  qtd: number
  fat: number
  /**
   * Already includes refeicao and comissao, so adding the three together would count those two
   * twice.
   */
  custo: number
  refeicao: number
  comissao: number
}

const somarContas = (contas: readonly Omit<NumerosDaFuncao, 'qtd'>[]): NumerosDaFuncao => ({
  qtd: contas.length,
  fat: somaDe(contas, c => c.fat),
  custo: somaDe(contas, c => c.custo),
  refeicao: somaDe(contas, c => c.refeicao),
  comissao: somaDe(contas, c => c.comissao),
})

/** Tudo o que se conta de uma noite: gente, vagas, custo, receita e margem. */
export function numerosDoEvento(
  evento: Pick<Evento, 'id' | 'vagas' | 'escalados' | 'materiais'> & Parameters<typeof dispensouAEquipe>[0],
  presencas: readonly PresencaDeEvento[] | PresencasPorEvento,
) {
  // Takes either a plain list, filtered here by event, or the index from
  // indexarPresencasPorEvento, which avoids going through the whole list again for each event.
  const ps =
    presencas instanceof Map
      ? ((presencas as PresencasPorEvento).get(evento.id) ?? [])
      : (presencas as readonly PresencaDeEvento[]).filter(p => p.eventoId === evento.id)
  const { vagaDaPresenca, resumoVagas } = distribuirPresencasNasVagas(evento, ps)
  const vagaDe = (p: PresencaDeEvento) => vagaDaPresenca.get(p.id)
  // contados still holds those who refused, and recusaram is taken from it. esperados leaves them
  // out, so a refusal does not appear among faltantes.
  const contados = equipeQueConta(evento)
  const esperados = equipeNasVagas(evento)
  const vieram = new Set(ps.map(p => p.prestadorId))
  const dentro = ps.filter(p => !saiu(p)).length

  // The daily rate comes from the attendance, while charge, meal and commission come from its
  // line. A rate of 12000 with 1500 and 500 costs 14000; charged at 20000, it leaves 6000 before
  // materials.
  const contas = ps.map(p => {
    const vaga = vagaDe(p)
    const refeicao = valor(vaga?.refeicaoCentavos)
    const comissao = valor(vaga?.comissaoCentavos)
    const custo = valor(p.diariaCentavos) + refeicao + comissao
    return { funcao: p.funcao, fat: valor(vaga?.cobradoCentavos), custo, refeicao, comissao }
  })
  const total = somarContas(contas)
  const materiais = somaDe(evento.materiais ?? [], m => valor(m.quantidade) * valor(m.custoUnitCentavos))

  // receita follows the people who came, previsto the contracted quantities. pctPresenca divides
  // everyone who came by those expected, so extras can take it past 100: 6 arrivals for 5 expected
  // give 120. With nobody expected it is 100 if anyone came and 0 otherwise.
  return {
    ps,
    dentro,
    semSaida: dentro,
    concluidos: ps.filter(p => p.saidaEm).length,
    escalados: contados.length,
    /** Quem se espera na porta: quem recusou o convite não falta nem comparece. */
    esperados: esperados.length,
    vagas: resumoVagas,
    faltantes: dispensouAEquipe(evento) ? [] : esperados.filter(e => !vieram.has(e.prestadorId)),
    foraDaEscala: ps.filter(p => p.foraDaEscala),
    semDiaria: ps.filter(p => valor(p.diariaCentavos) <= 0),
    custoDoCadastro: ps.filter(p => p.diariaOrigem === 'cadastro'),
    custoForaDaVaga: ps.flatMap(presenca => {
      const daVaga = valor(vagaDe(presenca)?.diariaCentavos)
      const dela = valor(presenca.diariaCentavos)
      // Both amounts must be above zero, so a missing rate is not reported as a difference;
      // semDiaria already lists the attendances without one.
      const desatualizada = daVaga > 0 && dela > 0 && daVaga !== dela && !temValorCorrigido(presenca)
      return desatualizada ? [{ presenca, daVaga }] : []
    }),
    semTarifa: ps.filter(p => valor(vagaDe(p)?.cobradoCentavos) <= 0),
    substituidos: (evento.escalados ?? []).filter(e => e.substituidoPorNome),
    recusaram: contados.filter(e => e.confirmacao === 'recusado'),
    custoDiarias: total.custo - total.refeicao - total.comissao,
    custoRefeicao: total.refeicao,
    custoComissao: total.comissao,
    custo: total.custo,
    receita: total.fat,
    previsto: somaDe(evento.vagas ?? [], v => valor(v.quantidade) * valor(v.cobradoCentavos)),
    materiais,
    margem: total.fat - total.custo - materiais,
    pctPresenca: esperados.length ? (ps.length / esperados.length) * 100 : ps.length ? 100 : 0,
    pctSaida: ps.length ? ((ps.length - dentro) / ps.length) * 100 : 0,
    porFuncao: Object.fromEntries([...agruparPor(contas, c => c.funcao)].map(([f, dela]) => [f, somarContas(dela)])),
  }
}

export type NumerosDoEvento = ReturnType<typeof numerosDoEvento>

export interface CustoPrevisto {
  custoPessoal: number
  custoMateriais: number
  total: number
  /**
   * These people add no daily rate to the total, so above zero the forecast is lower than the real
   * pay will be.
   */
  escaladosSemDiaria: number
}

/** O que a noite deve custar, antes dela. Com várias linhas numa função, a equipe ocupa as linhas na ordem. */
export function custoPrevistoDoEvento(evento: Pick<Evento, 'vagas' | 'escalados' | 'materiais'>): CustoPrevisto {
  const porFuncao = agruparPor(equipeNasVagas(evento), e => e.funcao)
  const linhas = agruparPor(evento.vagas ?? [], v => v.funcao)
  let custoPessoal = 0
  let escaladosSemDiaria = 0
  const pagar = (escalado: Escalado, vaga?: Vaga) => {
    // The person's own rate wins, and the line's rate is used only when theirs comes to zero.
    const diaria = valor(escalado.diariaCentavos) || valor(vaga?.diariaCentavos)
    if (!diaria) escaladosSemDiaria++
    custoPessoal += diaria
  }
  for (const [funcao, vagas] of linhas) {
    // Copied because splice below empties it, and the group in porFuncao must stay whole.
    const fila = [...(porFuncao.get(funcao) ?? [])]
    // splice takes people from the front, so each line gets the next ones in the queue. With lines
    // of 2 and 1 and five people, the lines take 2 and 1, and the 2 left in fila join the first.
    const ocupantes = vagas.map(v => fila.splice(0, valor(v.quantidade)))
    // Quem passa do contratado vai com a primeira linha, como na porta.
    ocupantes[0]!.push(...fila)
    vagas.forEach((vaga, i) => {
      const pessoas = ocupantes[i]!
      // Open places are priced as if they will be filled. A line of 3 with 2 people costs their
      // two rates, one more at the line's rate, and 3 meals and commissions. With more people than
      // places this is 0 and each person present is counted.
      const abertas = Math.max(0, valor(vaga.quantidade) - pessoas.length)
      for (const pessoa of pessoas) pagar(pessoa, vaga)
      custoPessoal += abertas * valor(vaga.diariaCentavos)
      custoPessoal += (pessoas.length + abertas) * (valor(vaga.refeicaoCentavos) + valor(vaga.comissaoCentavos))
    })
  }
  // Functions without a contracted line were not visited above. Their people bring only their own
  // rate, with no meal or commission.
  for (const [funcao, pessoas] of porFuncao) if (!linhas.has(funcao)) for (const pessoa of pessoas) pagar(pessoa)
  const custoMateriais = somaDe(evento.materiais ?? [], m => valor(m.quantidade) * valor(m.custoUnitCentavos))
  return { custoPessoal, custoMateriais, total: custoPessoal + custoMateriais, escaladosSemDiaria }
}

/** Nomes de funções sem quanto se paga e sem quanto se cobra; nulo quando não falta nada. */
export function avisoDeValoresFaltando({
  semDiaria,
  semCobrado,
}: {
  semDiaria: readonly string[]
  semCobrado: readonly string[]
}): string | null {
  const pagar = semDiaria.join(', ')
  // Must come before the single cases: either of them would also match here and mention only one
  // of the two amounts.
  if (semDiaria.length && semCobrado.length)
    return `Falta o valor de ${pagar}: preencha quanto se PAGA e quanto se COBRA. Sem os dois, o custo vem do cadastro e a margem do evento sai errada.`
  if (semDiaria.length)
    return `Falta quanto se PAGA em ${pagar}. Sem isso o check-in usa a diária da ficha de cada um — um valor que ninguém combinou para esta noite — e a margem mente.`
  if (semCobrado.length)
    return `Falta quanto se COBRA em ${semCobrado.join(', ')}. Sem isso essa gente trabalha e o cliente não paga por ela.`
  return null
}

type Preco = Pick<PrecoDeEvento, 'diariaCentavos' | 'cobradoCentavos' | 'refeicaoCentavos' | 'comissaoCentavos'>

export const custoDoPreco = ({ diariaCentavos, refeicaoCentavos, comissaoCentavos }: Omit<Preco, 'cobradoCentavos'>) =>
  valor(diariaCentavos) + valor(refeicaoCentavos) + valor(comissaoCentavos)

/**
 * Goes negative when the costs exceed the charge: 10000 charged against 12000 of costs gives
 * -2000.
 */
export const lucroDoPreco = (preco: Preco): { lucroCentavos: number } => ({
  lucroCentavos: valor(preco.cobradoCentavos) - custoDoPreco(preco),
})

export const formatarDinheiroDoEvento = (centavos: unknown): string => formatarCentavos(valor(centavos))
