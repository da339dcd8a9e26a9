import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, mesDaFolha } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import { type ContasDaFolha, ehSalarioDaFolha, JANELA_DA_FOLHA, oQuePagaDaFolha, pagaSeEmPartes } from '../linhas/folha'
import { nomeAparece } from '../linhas/memo'
import type { SobreOTitulo } from '../linhas/razoes'
import type { LinhaLida } from '../linhas/tipos'
import {
  type Achada,
  type Candidato,
  comoCandidato,
  MAIS_CANDIDATOS,
  montarAgenda,
  type Oferta,
  procurarNaAgenda,
} from './agendaDeTitulos'
import { type BaixaAEspera, baixasAEspera, ehDeOutraConta, podeSerDaConta, procuradorDeBaixas } from './baixasAEspera'
import { conjuntosPorSoma, paraCombinar, type TituloParaCombinar } from './combinacoes'
import { comoConfirma } from './confirmarBaixa'
import type { DevidoNoExtrato } from './devidoNaLinha'
import type { QuemDeve } from './dividaDeQuemPagou'
import type { DeQuemANomeia, LadoDoTitulo, TituloAPagar, Titulos } from './tipos'
import {
  distanciaEmDias,
  folgaDoValor,
  JANELA_DE_DIAS,
  ladoDaLinha,
  MAIS_ENCARGOS,
  umaDespesa,
  umaFatura,
} from './titulo'
import { procuradorDeTributos } from './tributosJuntos'

/** Quantas uma linha pode confirmar. */
export const MAIS_BAIXAS = 200

/** O que se deu por pago ou recebido à mão, e esta linha pode confirmar. */
export interface BaixaAConfirmar extends Candidato {
  /** Várias, quando a linha é a soma delas. */
  baixas: readonly { lado: LadoDoTitulo; id: string; baixaCentavos: number; parteCentavos?: number }[]
  /** Com o nome do título, se ele ajuda a ler. */
  texto: string
  aoConfirmar: string
  /** De que mês é a folha de que a linha é uma parte. */
  parteDaFolha?: Mes
  deOutraConta?: true
}

export type LinhaPorExplicar = Pick<LinhaLida, 'data' | 'valorCentavos' | 'memo'> &
  Partial<Pick<LinhaLida, 'fitid' | 'funcionario' | 'documentoDigitos'>> & { contasDaFolha?: ContasDaFolha }

type PagoAMao = BaixaAEspera<TituloAPagar>

const ehPagoAMao = (baixa: BaixaAEspera): baixa is PagoAMao => baixa.lado === 'despesa'

type Textos = Pick<BaixaAConfirmar, 'texto' | 'aoConfirmar' | 'parteDaFolha' | 'deOutraConta'>

const jaConsta = ({ lado }: BaixaAEspera) => `já consta como ${lado === 'fatura' ? 'recebida' : 'paga'}`

const igual = (baixa: BaixaAEspera): Textos => ({
  texto: `${baixa.descricao} · ${jaConsta(baixa)}, falta confirmar`,
  aoConfirmar: 'a baixa que já existe fica ligada a esta linha. Nenhum valor é lançado de novo.',
})

const porOutraConta = (baixa: BaixaAEspera, apelido: string): Textos => ({
  texto: `${baixa.descricao} · ${jaConsta(baixa).replace('já ', '')} pela conta ${apelido}`,
  aoConfirmar: 'a baixa que já existe passa para a conta deste extrato. Nenhum valor é lançado de novo.',
  deOutraConta: true,
})

function comAjuste(baixa: BaixaAEspera, daLinha: number): Textos {
  const diferenca = formatarCentavos(Math.abs(daLinha - baixa.valorCentavos))
  const aMais = daLinha > baixa.valorCentavos
  return {
    texto: `${baixa.descricao} · ${jaConsta(baixa)}; o banco levou ${diferenca} a ${aMais ? 'mais' : 'menos'}`,
    aoConfirmar: `o pagamento que já existe passa a ${formatarCentavos(daLinha)}, com ${diferenca} de ${aMais ? 'juros ou multa' : 'desconto'}. Nada é lançado de novo.`,
  }
}

function parteDaFolha({ titulo, valorCentavos }: PagoAMao, daLinha: number): Textos {
  const competencia = mesDaFolha(titulo.registro)
  const mes = mesBr(competencia)
  return {
    parteDaFolha: competencia,
    texto: `Parte da folha${mes && ` ${mes}`}, já paga à mão`,
    aoConfirmar: `esta parte fica ligada à linha, e ${formatarCentavos(valorCentavos - daLinha)} continuam à espera do banco. Nada é lançado de novo.`,
  }
}

const aConfirmar =
  <B extends BaixaAEspera>(daLinha: number, textos: (baixa: B, daLinha: number) => Textos) =>
  (achada: Achada<B>): BaixaAConfirmar => {
    const { lado, id, valorCentavos: baixaCentavos } = achada.oferta
    const baixas = [{ lado, id, baixaCentavos }]
    return { ...comoCandidato(achada, daLinha), baixas, ...textos(achada.oferta, daLinha) }
  }

/** As folhas pagas à mão, para o Pix de cada pessoa, as guias que vão com ela, ou o que o banco leva de uma vez. */
function procuradorDePartes(pagas: readonly PagoAMao[]) {
  const ehSalario = ({ titulo }: PagoAMao) => ehSalarioDaFolha(titulo.registro)
  const daFolha = pagas.filter(({ titulo }) => pagaSeEmPartes(titulo.registro))
  const pertoDe = (dia: string) => {
    const todas = daFolha
      .map(oferta => ({ oferta, distanciaDias: distanciaEmDias(oferta.data, dia) }))
      .filter(({ distanciaDias }) => distanciaDias <= JANELA_DA_FOLHA)
      .sort((a, b) => a.distanciaDias - b.distanciaDias || b.oferta.valorCentavos - a.oferta.valorCentavos)
    const salarios = todas.filter(({ oferta }) => ehSalario(oferta))
    // A guia do dia 20 leva o que se reteve dos salários do dia 5, e não o dos que ainda se vão pagar.
    const jaRetidas = todas.filter(({ oferta, distanciaDias }) => oferta.data <= dia || distanciaDias <= JANELA_DE_DIAS)
    const [dasGuias, dosSalarios] = [false, true].map(eh => jaRetidas.filter(({ oferta }) => ehSalario(oferta) === eh))
    return { salarios, guias: [...dasGuias!, ...dosSalarios!] }
  }
  const porDia = new Map<string, ReturnType<typeof pertoDe>>()
  const queServem = (linha: LinhaPorExplicar): Achada<PagoAMao>[] => {
    const { data, valorCentavos, contasDaFolha } = linha
    const quais = daFolha.length && valorCentavos < 0 && oQuePagaDaFolha(linha)
    if (!quais) return []
    if (!porDia.has(data)) porDia.set(data, pertoDe(data))
    const perto = porDia.get(data)![quais]
    return contasDaFolha ? perto.filter(({ oferta }) => contasDaFolha.ids.has(oferta.id)) : perto
  }
  return {
    deUma: (linha: LinhaPorExplicar): BaixaAConfirmar[] =>
      queServem(linha)
        .filter(({ oferta }) => oferta.valorCentavos > -linha.valorCentavos)
        .slice(0, MAIS_CANDIDATOS)
        .map(aConfirmar(-linha.valorCentavos, parteDaFolha)),
    deVarias: (linha: LinhaPorExplicar): BaixaAConfirmar[] =>
      [...agruparPor(queServem(linha), ({ oferta }) => mesDaFolha(oferta.titulo.registro)).values()].flatMap(
        doMes => folhaEmVarias(doMes, -linha.valorCentavos) ?? [],
      ),
  }
}

/** Há uma conta da folha em cada posto, e o banco leva todas numa linha: a última fica com o resto à espera. */
function folhaEmVarias(doMes: readonly Achada<PagoAMao>[], daLinha: number): BaixaAConfirmar | null {
  const baixas: BaixaAConfirmar['baixas'][number][] = []
  let falta = daLinha
  for (const { oferta } of doMes) {
    const { lado, id, valorCentavos: baixaCentavos } = oferta
    if (!falta || baixas.length === MAIS_BAIXAS) break
    if (baixas.some(uma => uma.id === id)) continue
    const parteCentavos = Math.min(falta, baixaCentavos)
    baixas.push({ lado, id, baixaCentavos, ...(parteCentavos < baixaCentavos && { parteCentavos }) })
    falta -= parteCentavos
  }
  if (falta) return null
  const competencia = mesDaFolha(doMes[0]!.oferta.titulo.registro)
  const mes = mesBr(competencia)
  const descricao = `Folha${mes && ` ${mes}`}`
  return {
    ...comoCandidato(doMes[0]!, daLinha),
    descricao,
    valorCentavos: daLinha,
    parteDaFolha: competencia,
    baixas,
    texto: `${descricao}, já paga à mão em ${baixas.length} contas`,
    aoConfirmar:
      'cada conta fica ligada à sua parte da linha, e o que sobrar da última continua à espera do banco. Nada é lançado de novo.',
  }
}

/** Os pagamentos de um mesmo dono que, juntos, são a linha. */
function procuradorDeSomas(baixas: readonly BaixaAEspera[], nomesDeClientes?: ReadonlyMap<string, string>) {
  const emLugarDoSaldo = (baixa: BaixaAEspera): TituloParaCombinar => {
    const { saldoPelaNotaCentavos: _, ...titulo } = paraCombinar(baixa.titulo, baixa.data, nomesDeClientes)
    return { ...titulo, saldoCentavos: baixa.valorCentavos, data: baixa.data }
  }
  const conjuntos = conjuntosPorSoma(baixas.map(emLugarDoSaldo))
  const daGuia = procuradorDeTributos(baixas.filter(ehPagoAMao), ({ titulo }) => titulo.registro, emLugarDoSaldo)

  function explicar({ data, valorCentavos }: LinhaPorExplicar, conjuntos: readonly TituloParaCombinar[][]) {
    const [lado, somaCentavos] = [ladoDaLinha({ valorCentavos }), Math.abs(valorCentavos)]
    return conjuntos.flatMap((juntos): BaixaAConfirmar[] => {
      const distanciaDias = Math.max(...juntos.map(um => distanciaEmDias(um.data, data)))
      // De um título que se pagou em duas vezes, a linha só explicaria uma.
      const repete = new Set(juntos.map(({ id }) => id)).size < juntos.length
      if (repete || juntos[0]!.lado !== lado || distanciaDias > JANELA_DE_DIAS) return []
      const descricao = juntos.map(um => um.descricao).join(' + ')
      return [
        {
          lado,
          id: juntos[0]!.id,
          descricao,
          valorCentavos: somaCentavos,
          data: juntos[0]!.data,
          distanciaDias,
          valorExato: true,
          baixas: juntos.map(um => ({ lado, id: um.id, baixaCentavos: um.saldoCentavos })),
          texto: `${descricao} · já constam como ${lado === 'fatura' ? 'recebidas' : 'pagas'}, e somam esta linha`,
          aoConfirmar: 'cada baixa que já existe fica ligada à sua parte da linha. Nenhum valor é lançado de novo.',
        },
      ]
    })
  }
  return {
    deUmDono(linha: LinhaPorExplicar): BaixaAConfirmar[] {
      const todos = conjuntos.get(Math.abs(linha.valorCentavos)) ?? []
      // Dezenas de pessoas fizeram duas noites do mesmo valor: são as de quem o banco nomeia.
      const deQuemRecebeu = todos.filter(([um]) => nomeAparece(um!.donoNome, linha.memo))
      return explicar(linha, deQuemRecebeu.length ? deQuemRecebeu : todos)
    },
    deUmaGuia(linha: LinhaPorExplicar): BaixaAConfirmar[] {
      const juntos = daGuia(linha)
      return juntos ? explicar(linha, [juntos]) : []
    },
  }
}

export interface Livros extends Titulos, QuemDeve {
  /** A conta da linha. */
  contaId?: string | null
  contas?: readonly ContaFinanceira[]
  /** O dinheiro que só passou de uma conta a outra. */
  transferencias?: readonly Transferencia[]
  feriadosExtras?: readonly Dia[]
  /** As que se repetem e ainda se vão lançar sozinhas: o banco pode levá-las antes. */
  porLancar?: readonly Despesa[]
  sobreOTitulo?: (titulo: Pick<Oferta, 'lado' | 'id'>) => SobreOTitulo
  /** As linhas desta conta que ainda ninguém resolveu: umas explicam outras. */
  porResolver?: readonly LinhaPorExplicar[]
  /** E as das outras contas, de quem as lê: o que voltou a uma pode pagar-se por outra. */
  porResolverNoutras?: readonly (LinhaPorExplicar & { contaId: string })[]
  /** O que se devia às pessoas nestes dias; sem ele, nada se sabe disso. */
  devidos?: readonly DevidoNoExtrato[]
  deQuemANomeia?: DeQuemANomeia
}

/**
 * Prepara uma vez o que se deu por pago ou recebido à mão, e devolve quem acha o que uma linha confirma. Só na falta do valor
 * exato, ou de um título em aberto com ele, se olha o que é parecido, a soma de vários ou o que se pagou por outra conta.
 */
export function procuradorDoQueConfirmar(livros: Livros) {
  const { faturas, despesas, contaId, contas = [], nomesDeClientes, deQuemANomeia } = livros
  const todas = [
    ...faturas.flatMap(fatura => baixasAEspera(umaFatura(fatura))),
    ...despesas.flatMap(despesa => baixasAEspera(umaDespesa(despesa))),
  ].filter(podeSerDaConta(contaId, contas))
  const desta = todas.filter(baixa => !ehDeOutraConta(baixa, contaId))
  const exatasDesta = procuradorDeBaixas(desta, despesas, deQuemANomeia)
  const exatasDeOutra = procuradorDeBaixas(
    todas.filter(baixa => ehDeOutraConta(baixa, contaId)),
    despesas,
    deQuemANomeia,
  )
  const pagasDesta = desta.filter(ehPagoAMao)
  const pagas = montarAgenda(pagasDesta)
  const partes = procuradorDePartes(pagasDesta)
  const somas = procuradorDeSomas(desta, nomesDeClientes)
  const apelidoDe = (id: unknown) => contas.find(conta => conta.id === id)?.apelido ?? 'de outro banco'

  return (linha: LinhaPorExplicar, haTituloExato: boolean): BaixaAConfirmar[] => {
    if (!todas.length || !linha.valorCentavos) return []
    const daLinha = Math.abs(linha.valorCentavos)
    const exatas = exatasDesta(linha)
    const daFolha = partes.deUma(linha)
    if (exatas.length) {
      // O salário de alguém pode ter o valor de um aluguel.
      const deQuemRecebeu = linha.funcionario
        ? daFolha.filter(um => !exatas.some(({ oferta }) => oferta.id === um.id))
        : []
      return [...exatas.map(aConfirmar(daLinha, igual)), ...deQuemRecebeu]
    }
    if (haTituloExato) return daFolha
    const daGuia = somas.deUmaGuia(linha)
    if (daGuia.length || daFolha.length) return daGuia.length ? daGuia : daFolha
    const parecidas = procurarNaAgenda(linha.valorCentavos < 0 ? pagas : new Map<number, PagoAMao[]>(), {
      data: linha.data,
      valorCentavos: daLinha,
      folga: Math.max(folgaDoValor(daLinha), daLinha * MAIS_ENCARGOS),
      janelaDeDias: JANELA_DE_DIAS,
      serve: baixa => comoConfirma(baixa, linha) !== null,
    })
    const achadas = [
      ...exatasDeOutra(linha).map(aConfirmar(daLinha, baixa => porOutraConta(baixa, apelidoDe(baixa.contaBancariaId)))),
      ...somas.deUmDono(linha),
      ...parecidas.map(
        aConfirmar(daLinha, baixa =>
          comoConfirma(baixa, linha) === 'parte' ? parteDaFolha(baixa, daLinha) : comAjuste(baixa, daLinha),
        ),
      ),
    ]
    return (achadas.length ? achadas : partes.deVarias(linha)).slice(0, MAIS_CANDIDATOS)
  }
}
