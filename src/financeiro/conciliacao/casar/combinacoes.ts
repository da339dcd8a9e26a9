/*
 * Turns open invoices or expenses into candidates with a balance, an owner and a date, and finds
 * sets of one owner's titles whose balances add up to the cent to a bank line. titulosParaCombinar
 * picks the side the line belongs to, and buscarCombinacoes searches those titles for singles,
 * pairs and trios. It searches a second time with the balances by the note when a title carries
 * one, and both passes spend the same evaluation budget. conjuntosPorSoma serves many lines
 * instead: it builds the sets once, longer runs included, and indexes them by sum.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { normalizarTexto } from '@/data/texto/basico'
import { fecharamPelasNotas } from '@/faturamento/receber/registrarRecebimento'
import type { Fatura } from '@/faturamento/tipos'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { CATEGORIA_DOS_TRIBUTOS } from '../../plano/planoDeContas'
import { temCarimboDaLinha } from './carimbos'
import type { ColecaoDoTitulo, LadoDoTitulo, Titulo, Titulos, TransacaoDoExtrato } from './tipos'
import {
  colecaoDoTitulo,
  descricaoDoTitulo,
  distanciaEmDias,
  emAbertoNoDia,
  emAbertoPelaNota,
  ladoDaLinha,
  umaDespesa,
  umaFatura,
} from './titulo'

export interface TituloParaCombinar {
  lado: LadoDoTitulo
  colecao: ColecaoDoTitulo
  id: string
  descricao: string
  saldoCentavos: number
  /** Só quando a lei do dia da linha muda a retenção da nota. */
  saldoPelaNotaCentavos?: number
  /** O saldo já é o da retenção da nota. */
  pelaNota?: true
  data: Dia
  donoId: string
  donoNome: string
  /** A posição na cobrança agrupada. */
  ordem?: number
  agrupamentoId?: string
}

type Nomes = ReadonlyMap<string, string>

/**
 * An invoice without a client gets an owner made from its own id, so it forms a group of one and
 * is not paired with another clientless invoice.
 */
const donoDaFatura = ({ id, clienteId }: Fatura, nomes?: Nomes) => ({
  donoId: clienteId || `avulsa:${id}`,
  donoNome: nomes?.get(clienteId) || 'cliente',
})

function donoDaDespesa({ id, fornecedorId, fornecedorNome, descricao, categoriaId, empresaId = '' }: Despesa) {
  // Os tributos de uma empresa pagam-se muitas vezes numa guia só.
  if (!fornecedorId && !fornecedorNome && categoriaId === CATEGORIA_DOS_TRIBUTOS)
    return { donoId: `tributos:${empresaId}`, donoNome: 'Tributos' }
  // The supplier id wins, then the normalised name, so spellings that normalise alike share an
  // owner. With neither, the expense stands alone under its own id.
  return {
    donoId: fornecedorId || (fornecedorNome ? `nome:${normalizarTexto(fornecedorNome)}` : `avulsa:${id}`),
    donoNome: fornecedorNome || descricao || 'sem fornecedor',
  }
}

/**
 * The balance by the note is added only when it differs from the day's. Its absence therefore
 * means "same balance", and pelasNotas and comoOClienteReteve both read it that way.
 */
export function saldosNoDia(titulo: Titulo, dia: Dia) {
  const saldoCentavos = emAbertoNoDia(titulo, dia)
  const saldoPelaNotaCentavos = emAbertoPelaNota(titulo)
  return { saldoCentavos, ...(saldoPelaNotaCentavos !== saldoCentavos && { saldoPelaNotaCentavos }) }
}

const pelasNotas = (titulos: readonly TituloParaCombinar[]) =>
  titulos.map(
    (um): TituloParaCombinar =>
      um.saldoPelaNotaCentavos === undefined ? um : { ...um, saldoCentavos: um.saldoPelaNotaCentavos, pelaNota: true },
  )

/** Quem paga várias faturas de uma vez reteve do mesmo modo em todas: pelas notas, se é assim que elas fecham a linha. */
export function comoOClienteReteve(escolhidos: TituloParaCombinar[], valorCentavos: number): TituloParaCombinar[] {
  const saldos = escolhidos.map(({ saldoCentavos: noDia, saldoPelaNotaCentavos: pelaNota = noDia }) => ({
    pelaNota,
    noDia,
  }))
  // If the notes do not close the amount, the same array comes back untouched, still with the
  // day's balances.
  return fecharamPelasNotas(saldos, Math.abs(valorCentavos)) ? pelasNotas(escolhidos) : escolhidos
}

/**
 * Nothing is filtered here: a title may come out with no balance, or with an empty date when it
 * has no due date. titulosParaCombinar drops both.
 */
export function paraCombinar(titulo: Titulo, dia: Dia, nomes?: Nomes): TituloParaCombinar {
  const { lado, registro } = titulo
  return {
    lado,
    colecao: colecaoDoTitulo(titulo),
    id: registro.id,
    descricao: descricaoDoTitulo(titulo),
    ...saldosNoDia(titulo, dia),
    data: (lado === 'fatura' ? registro.dataVencimento : vencimentoDaDespesa(registro))?.slice(0, 10) ?? '',
    ...(lado === 'fatura' ? donoDaFatura(registro, nomes) : donoDaDespesa(registro)),
  }
}

export function titulosParaCombinar(
  pedido: Titulos & { transacao: TransacaoDoExtrato; contaId?: string | null; nomesDeClientes?: Nomes },
): TituloParaCombinar[] {
  const { transacao, contaId, nomesDeClientes } = pedido
  if (!transacao.valorCentavos) return []
  const doLado = ladoDaLinha(transacao) === 'fatura' ? pedido.faturas.map(umaFatura) : pedido.despesas.map(umaDespesa)
  // Provisions and titles already stamped by this line go out before the conversion, because those
  // tests need the whole record and the candidate no longer carries it.
  return doLado
    .filter(({ registro }) => !ehProvisaoDaFolha(registro) && !temCarimboDaLinha(registro, transacao, contaId))
    .map(titulo => paraCombinar(titulo, transacao.data, nomesDeClientes))
    .filter(({ saldoCentavos, data }) => saldoCentavos > 0 && data)
}

export interface Combinacao {
  titulos: TituloParaCombinar[]
  somaCentavos: number
  donoNome: string
  distanciaDias: number
}

// Quem paga várias faturas de uma vez costuma juntar a atrasada à do mês.
export const JANELA_DAS_COMBINACOES = 75
/**
 * Bounds the work per owner: 40 titles make at most 780 pairs and 9,880 trios, so about five full
 * owners can use up the evaluation limit.
 */
const MAIS_POR_DONO = 40
const MAIS_AVALIACOES = 50_000

/**
 * One mutable object goes through all the owners of a pass, so avaliadas counts the whole search
 * and not one owner.
 */
interface Busca {
  alvo: number
  achadas: TituloParaCombinar[][]
  avaliadas: number
}

/** Pares e trios de uma lista em ordem de valor, que para assim que a soma passa do alvo. */
function combinar(titulos: readonly TituloParaCombinar[], busca: Busca): void {
  const { alvo, achadas } = busca
  for (const [i, primeiro] of titulos.entries())
    for (let j = i + 1; j < titulos.length; j++) {
      // Stopping leaves the count one above the limit, and that excess is how the callers know the
      // search was cut short.
      if (++busca.avaliadas > MAIS_AVALIACOES) return
      const par = [primeiro, titulos[j]!]
      const falta = alvo - primeiro.saldoCentavos - titulos[j]!.saldoCentavos
      // Breaking is right only because the list ascends by balance: later titles would overshoot
      // even more. For a target of 1000 and balances 300, 400 and 700, 300 + 400 leaves 300 and
      // 700 is too big for it; 300 + 700 closes; 400 + 700 overshoots and ends the row.
      if (falta < 0) break
      if (falta === 0) achadas.push(par)
      for (let k = j + 1; falta > 0 && k < titulos.length; k++) {
        if (++busca.avaliadas > MAIS_AVALIACOES) return
        if (titulos[k]!.saldoCentavos > falta) break
        // The loop goes on after a match, so titles with equal balances each give their own trio.
        if (titulos[k]!.saldoCentavos === falta) achadas.push([...par, titulos[k]!])
      }
    }
}

const MAIOR_TRIO = 3

/** Quem recebe ao mês, ou à quinzena, recebe de uma vez muitas diárias seguidas. */
function seguidos(doDono: readonly TituloParaCombinar[]): TituloParaCombinar[][] {
  const emOrdem = doDono.toSorted((a, b) => a.data.localeCompare(b.data))
  // Runs start at four titles, since pairs and trios are built elsewhere. Five titles give three
  // runs: the first four, all five, and the last four.
  return emOrdem.flatMap((_, i) =>
    emOrdem.slice(i + MAIOR_TRIO).map((_, maisUm) => emOrdem.slice(i, i + MAIOR_TRIO + maisUm + 1)),
  )
}

/**
 * Os pares, os trios e os seguidos de cada dono, pela soma: para milhares de linhas, prepara-se uma vez o que
 * `buscarCombinacoes` procura.
 */
export function conjuntosPorSoma(titulos: readonly TituloParaCombinar[]): ReadonlyMap<number, TituloParaCombinar[][]> {
  const porSoma = new Map<number, TituloParaCombinar[][]>()
  let quantos = 0
  const guardar = (conjunto: TituloParaCombinar[]) => {
    quantos++
    const soma = somaDe(conjunto, ({ saldoCentavos }) => saldoCentavos)
    const iguais = porSoma.get(soma)
    if (iguais) iguais.push(conjunto)
    else porSoma.set(soma, [conjunto])
  }
  // The side is part of the key, so an invoice and an expense never share a set even if their
  // owner ids coincide.
  const grupos = [...agruparPor(titulos, ({ lado, donoId }) => `${lado}:${donoId}`).values()]
  // Small owners go first, so one with a great many titles cannot spend the limit before the
  // others are indexed.
  for (const doDono of grupos.sort((a, b) => a.length - b.length)) {
    const alguns = doDono.slice(0, MAIS_POR_DONO)
    if (quantos < MAIS_AVALIACOES) for (const juntos of seguidos(alguns)) guardar(juntos)
    for (const [i, um] of alguns.entries())
      for (let j = i + 1; j < alguns.length && quantos < MAIS_AVALIACOES; j++) {
        guardar([um, alguns[j]!])
        for (const terceiro of alguns.slice(j + 1)) guardar([um, alguns[j]!, terceiro])
      }
  }
  return porSoma
}

interface PedidoDeCombinacoes {
  valorCentavos: number
  data: Dia
  titulos: readonly TituloParaCombinar[]
  janelaDeDias?: number
  maximoDeSugestoes?: number
}

function acharCombinacoes(pedido: PedidoDeCombinacoes, titulos: readonly TituloParaCombinar[], avaliadas: number) {
  const { janelaDeDias = JANELA_DAS_COMBINACOES } = pedido
  const alvo = Math.abs(pedido.valorCentavos)
  const distancia = ({ data }: TituloParaCombinar) => distanciaEmDias(data, pedido.data)
  const cabem = titulos.filter(um => um.saldoCentavos > 0 && um.saldoCentavos <= alvo && distancia(um) <= janelaDeDias)
  // Titles that close the line alone are taken before the search and cost no evaluations. They
  // stay out of the combining, where any positive balance added to them would overshoot.
  const busca: Busca = { alvo, avaliadas, achadas: cabem.filter(um => um.saldoCentavos === alvo).map(um => [um]) }
  const menores = cabem.filter(um => um.saldoCentavos < alvo)
  let titulosIgnorados = 0
  for (const doDono of agruparPor(menores, ({ donoId }) => donoId).values()) {
    // Owners not reached after the limit are not counted as ignored titles; the limit has its own
    // warning.
    if (busca.avaliadas > MAIS_AVALIACOES) break
    // Two orders for two purposes: nearness in date decides which 40 stay, then the sort by
    // balance gives combinar the ascending list its breaks depend on. An owner with 45 titles adds
    // 5 to the ignored count.
    const perto = doDono.sort((a, b) => distancia(a) - distancia(b)).slice(0, MAIS_POR_DONO)
    titulosIgnorados += doDono.length - perto.length
    perto.sort((a, b) => a.saldoCentavos - b.saldoCentavos)
    combinar(perto, busca)
  }
  const combinacoes = busca.achadas.map((titulos): Combinacao => {
    // A set is as far from the line as its farthest title.
    const distanciaDias = Math.max(...titulos.map(distancia))
    return { titulos, somaCentavos: alvo, donoNome: titulos[0]!.donoNome, distanciaDias }
  })
  return { combinacoes, titulosIgnorados, avaliadas: busca.avaliadas }
}

export function buscarCombinacoes(pedido: PedidoDeCombinacoes) {
  const { titulos, maximoDeSugestoes = 6 } = pedido
  const pelaLei = acharCombinacoes(pedido, titulos, 0)
  const mudaARetencao = titulos.some(({ saldoPelaNotaCentavos }) => saldoPelaNotaCentavos !== undefined)
  // The second pass starts from the first one's count, so it gets only what is left of the budget.
  // Without differing balances, the first result is simply reused.
  const dasNotas = mudaARetencao ? acharCombinacoes(pedido, pelasNotas(titulos), pelaLei.avaliadas) : pelaLei
  const { avaliadas, titulosIgnorados } = dasNotas
  // Sets in which no balance was swapped would repeat what the first pass found, so only those
  // with at least one title by the note are added.
  const soDasNotas = dasNotas.combinacoes.filter(({ titulos }) => titulos.some(({ pelaNota }) => pelaNota))
  // Fewer titles come first, then the nearest in date; the id settles ties so that the order does
  // not depend on the input.
  const combinacoes = [...pelaLei.combinacoes, ...soDasNotas]
    .sort(
      (a, b) =>
        a.titulos.length - b.titulos.length ||
        a.distanciaDias - b.distanciaDias ||
        a.titulos[0]!.id.localeCompare(b.titulos[0]!.id),
    )
    .slice(0, maximoDeSugestoes)
  // Exactly 50,000 evaluations is still a complete search; only one more marks it as cut.
  const atingiuOTeto = avaliadas > MAIS_AVALIACOES
  const avisos = [
    atingiuOTeto &&
      'A busca por combinações parou no limite de segurança — pode haver outros conjuntos que fecham este valor. Escolha os títulos na mão, ou filtre pela busca.',
    titulosIgnorados > 0 &&
      `${titulosIgnorados} título(s) ficaram fora da busca automática por estarem longe da data deste lançamento — eles continuam na lista para escolher na mão.`,
  ].filter(aviso => aviso !== false)
  return { combinacoes, atingiuOTeto, titulosIgnorados, combinacoesAvaliadas: avaliadas, avisos }
}
