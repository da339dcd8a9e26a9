import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { DIAS_ATE_PAGAR_DE_NOVO, podiaPagarSe } from '@/folha/pagamentos/devidoNoDia'
import { type Devido, ehPelaFolha } from '@/folha/pagamentos/lerDevidos'
import { pessoasDaLinha } from '../linhas/donoDoDocumento'
import { contaCitadaNoMemo, naoVaiAUmaPessoa } from '../linhas/memo'
import type { LinhaPorExplicar, Livros } from './baixasDaLinha'
import type { Recado } from './jaNosLivros'
import type { procuradorDeQuemRecebeu } from './quemRecebeu'
import { procuradorDeSaidas } from './saidasDoBanco'
import {
  dizQueVoltou,
  movimentosSoltos,
  pagoHaPouco,
  procuradorDosQueVoltamJuntos,
  qualVoltou,
} from './salariosQueVoltam'

/** De quanto eram os que uma linha devolveu. */
type SalariosQueVoltaram = (linha: LinhaPorExplicar) => readonly number[]

interface Passagem {
  em: Dia
  contaId?: string | null
}

interface Saida extends Passagem {
  /** Sem ela, alguém a ignorou. */
  linha?: LinhaPorExplicar
}

interface Volta extends Passagem {
  /** Na mesma linha voltaram os de outros. */
  comOutros: boolean
  porResolver: boolean
  /** O que tinha saído sozinho já se casou com a folha, e é a linha da devolução que diz como se desfaz. */
  antesDesta?: true
}

/** Quando cada valor saiu das contas da casa, ou um salário dele voltou a elas, sem que nada mais o explique. */
function lerOQuePassou(livros: Livros, ehSalario: (centavos: number) => boolean, queVoltaram: SalariosQueVoltaram) {
  const soltos = movimentosSoltos(livros)
  const queVoltamJuntos = procuradorDosQueVoltamJuntos(livros)
  const sairam = soltos.flatMap(({ data: em, valorCentavos, contaId, linha }) => {
    const naoFoiAAlguem =
      linha &&
      (naoVaiAUmaPessoa(linha.memo) || contaCitadaNoMemo(linha.memo, livros.contas ?? [], contaId ?? undefined))
    return valorCentavos < 0 && !naoFoiAAlguem ? { em, contaId, linha, centavos: -valorCentavos } : []
  })
  const voltaram = soltos.flatMap(movimento => {
    const { data: em, valorCentavos, contaId, linha } = movimento
    const ehUm = ehSalario(valorCentavos)
    if (valorCentavos <= 0 || (linha && !ehUm && !dizQueVoltou(linha.memo))) return []
    const dosOutros = () => queVoltamJuntos(movimento).map(({ centavos }) => centavos)
    const quais = linha ? queVoltaram(linha) : ehUm ? [valorCentavos] : dosOutros()
    const comum = { em, contaId, porResolver: !!linha }
    return quais.map(centavos => ({ ...comum, centavos, comOutros: centavos !== valorCentavos }))
  })
  return {
    sairam: agruparPor(sairam, ({ centavos }) => centavos),
    voltaram: agruparPor(voltaram, ({ centavos }) => centavos),
  }
}

interface OQuePassou {
  voltaram: readonly Volta[]
  sairam: readonly Passagem[]
  casadas: readonly Passagem[]
  contaId: string | null | undefined
  saoDaMesmaEmpresa: (uma: Passagem, outra: Passagem) => boolean
  ehDoMesSeguinte: (volta: Passagem, data: Dia) => boolean
}

/**
 * Em que dias se pagou outra vez por esta conta o que tinha voltado, e que devolução foi. A que devolve o que tinha saído sozinho, da
 * mesma conta, anula-se com essa saída.
 */
function diasEmQueSePagouDeNovo({ voltaram, sairam, casadas, contaId, ...sobre }: OQuePassou) {
  const [voltasDe, saidasDe] = [agruparPor(voltaram, ({ em }) => em), agruparPor(sairam, ({ em }) => em)]
  const [sozinhas, porPagar, pagas] = [new Set<Passagem>(), new Set<Volta>(), new Map<Dia, Volta>()]
  const devolve = (volta: Volta) => (um: Passagem) =>
    (um.contaId ?? volta.contaId) === volta.contaId && pagoHaPouco(um, volta.em)

  function pagarDeNovo(saida: Passagem): Volta | undefined {
    const podemSer = [...porPagar].filter(
      um => um.em >= somarDias(saida.em, -DIAS_ATE_PAGAR_DE_NOVO) && !sobre.ehDoMesSeguinte(um, saida.em),
    )
    const volta =
      podemSer.find(um => um.contaId === saida.contaId) ?? podemSer.find(um => sobre.saoDaMesmaEmpresa(um, saida))
    if (volta) porPagar.delete(volta)
    else sozinhas.add(saida)
    return volta
  }

  for (const dia of [...new Set([...voltasDe.keys(), ...saidasDe.keys()])].sort()) {
    for (const volta of voltasDe.get(dia) ?? []) {
      const saiu = [...sozinhas].find(devolve(volta))
      if (saiu) sozinhas.delete(saiu)
      else porPagar.add(volta.porResolver && casadas.some(devolve(volta)) ? { ...volta, antesDesta: true } : volta)
    }
    const [desta, dasOutras] = [true, false].map(sim =>
      (saidasDe.get(dia) ?? []).filter(um => (um.contaId === contaId) === sim),
    ) as [Passagem[], Passagem[]]
    const deNovo = desta.map(pagarDeNovo)
    dasOutras.forEach(pagarDeNovo)
    // De mais saídas do que devoluções, não se sabe qual delas é.
    if (deNovo[0] && deNovo.every(volta => volta)) pagas.set(dia, deNovo[0])
  }
  return { pagas, porPagar: [...porPagar] }
}

/**
 * O banco leva os salários todos de uma vez, e devolve o de quem mudou de conta. Paga-se outra vez, à pessoa ou a quem ela disser: as
 * duas linhas anulam-se, e casada com a folha, ou lançada como despesa, a segunda contaria o salário duas vezes. Se o dela tinha saído
 * sozinho, quem se anula é a primeira, e esta paga a folha.
 */
export function procuradorDoSalarioPagoDeNovo(
  livros: Livros,
  quem: ReturnType<typeof procuradorDeQuemRecebeu>,
  salariosQueVoltaram: SalariosQueVoltaram,
) {
  const { devidos = [], despesas, contaId, contas = [] } = livros
  const salarios = agruparPor(
    devidos.filter(um => ehPelaFolha(um) && um.funcionarioId),
    ({ centavos }) => centavos,
  )
  const saidas = procuradorDeSaidas(despesas, quem)
  const empresaDe = (um: Passagem) => contas.find(({ id }) => id === um.contaId)?.empresaId
  const saoDaMesmaEmpresa = (uma: Passagem, outra: Passagem) => passaNaEmpresa(empresaDe(uma), empresaDe(outra))
  let passou: ReturnType<typeof lerOQuePassou> | undefined
  const lembrados = new Map<number, Record<'aQuemSeDevia' | 'aOutros', ReadonlyMap<Dia, Volta>>>()

  const devidoA = (linha: LinhaPorExplicar, doValor: readonly Devido[]) => {
    const pessoas = pessoasDaLinha(quem.quemRecebeu(linha)).map(({ id }) => id)
    return doValor.filter(um => pessoas.includes(um.funcionarioId!))
  }

  /** O do mês seguinte, que também já se deve, é mais provável do que o que voltou há semanas. */
  function ehDoMesSeguinte(doValor: readonly Devido[], volta: Passagem, data: Dia): boolean {
    const podemSer = doValor.filter(um => podiaPagarSe(um, volta.em))
    return doValor.some(
      um => um.em > volta.em && podiaPagarSe(um, data) && podemSer.every(({ oQue }) => oQue === um.oQue),
    )
  }

  /** Também se paga o mesmo a quem nada tem com a folha: só se procura entre esses o que não se pagou a quem se devia. */
  function procurarDias(centavos: number, voltaram: readonly Volta[]) {
    const doValor = salarios.get(centavos)!
    const sairam: readonly Saida[] = passou!.sairam.get(centavos) ?? []
    const aQuemSeDevia = sairam.filter(({ linha }) => !linha || devidoA(linha, doValor).length > 0)
    const comum = {
      casadas: saidas.deste(centavos).filter(um => um.daFolha),
      ehDoMesSeguinte: (volta: Passagem, data: Dia) => ehDoMesSeguinte(doValor, volta, data),
      contaId,
      saoDaMesmaEmpresa,
    }
    const aEles = diasEmQueSePagouDeNovo({ ...comum, voltaram, sairam: aQuemSeDevia })
    const resto = { voltaram: aEles.porPagar, sairam: sairam.filter(um => !aQuemSeDevia.includes(um)) }
    return { aQuemSeDevia: aEles.pagas, aOutros: diasEmQueSePagouDeNovo({ ...comum, ...resto }).pagas }
  }

  function voltaPagaPor(linha: LinhaPorExplicar): Volta | undefined {
    const centavos = -linha.valorCentavos
    passou ??= lerOQuePassou(livros, valor => salarios.has(valor), salariosQueVoltaram)
    const voltaram = passou.voltaram.get(centavos)
    if (!voltaram) return
    if (!lembrados.has(centavos)) lembrados.set(centavos, procurarDias(centavos, voltaram))
    const { aQuemSeDevia, aOutros } = lembrados.get(centavos)!
    return (devidoA(linha, salarios.get(centavos)!).length ? aQuemSeDevia : aOutros).get(linha.data)
  }

  return (linha: LinhaPorExplicar): Recado | null => {
    const { data, valorCentavos, memo, funcionario } = linha
    if (!salarios.has(-valorCentavos) || naoVaiAUmaPessoa(memo)) return null
    const volta = voltaPagaPor(linha)
    if (!volta) return null
    const pessoas = pessoasDaLinha(funcionario).map(({ id }) => id)
    const dela = salarios.get(-valorCentavos)!.filter(um => !pessoas.length || pessoas.includes(um.funcionarioId!))
    const podemSer = dela.filter(um => podiaPagarSe(um, volta.em))
    if (!podemSer.length || ehDoMesSeguinte(dela, volta, data)) return null
    const { oQue, voltou } = qualVoltou(podemSer)
    const outra = volta.contaId === contaId ? undefined : contas.find(({ id }) => id === volta.contaId)
    const oQueFoi = `Em ${diaBr(volta.em)} ${voltou}${outra ? ` à conta ${outra.apelido}` : ''} ${oQue}`
    if (volta.antesDesta) return { texto: `${oQueFoi}, deste valor: resolva antes aquela linha.` }
    const como = volta.comOutros ? 'com o de outros' : 'deste valor'
    return { texto: `${oQueFoi}, ${como}. Se este é o novo pagamento, ignore esta linha e aquela.` }
  }
}
