import { somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { faturaPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import type { ContaFinanceira } from '../../contas/tipos'
import { nomeAparece } from '../linhas/memo'
import { type Candidato, comoCandidato, MAIS_CANDIDATOS } from './agendaDeTitulos'
import { type Aberta, type AReceber, ehPrevista, procuradorDoAReceber } from './aReceberNoDia'
import { buscarCombinacoes, type TituloParaCombinar } from './combinacoes'
import { CASE_A_LINHA } from './contasJuntas'
import type { Recado } from './jaNosLivros'
import { type LinhaQueEntra, type QuemPagou, type QuemSeConhece, quemPagou } from './quemPagou'
import { percentualRetido, retencoesPossiveis } from './retencoesPossiveis'
import type { TransacaoDoExtrato } from './tipos'
import {
  descricaoDaFatura,
  distanciaEmDias,
  ehDosEventos,
  folgaDoTitulo,
  folgaDoValor,
  JANELA_DE_DIAS,
  MAIS_ENCARGOS,
  multaEJurosNaLinha,
  saldoNaLinha,
  umaFatura,
} from './titulo'

export interface QuemDeve extends AReceber, QuemSeConhece {
  /** A conta em que o dinheiro entrou. */
  contaId?: string | null
  contas?: readonly ContaFinanceira[]
}

/** Quanto o saldo pode distar do valor da linha: com os juros, ou sem o que o cliente reteve dele. */
const COM_ENCARGOS = 0.05
const MAIOR_RETENCAO = 0.25
const COM_OUTRA_RETENCAO = MAIOR_RETENCAO / (1 - MAIOR_RETENCAO)

/** Uma do valor da linha, ou de valor parecido. */
interface Achada extends Aberta {
  exata: boolean
  comoNaNota: boolean
  /** O que se oferece, já com os encargos. */
  ofertaCentavos: number
  encargosCentavos: number
}

const aFatura = ({ fatura }: Aberta) => descricaoDaFatura(fatura).replace('Fatura', 'fatura')
const donosDe = (faturas: readonly Aberta[]) => new Set(faturas.map(({ fatura }) => fatura.clienteId || fatura.id))

function achar(quais: readonly Aberta[], linha: LinhaQueEntra, soExatas = false): Achada[] {
  const folga = soExatas ? 0 : folgaDoValor(linha.valorCentavos)
  const achadas: Achada[] = []
  for (const um of quais) {
    if (um.entre[0] > linha.valorCentavos + folga || um.entre[1] < linha.valorCentavos - folga) continue
    const { emAberto, comoNaNota, encargosCentavos } = saldoNaLinha(um.fatura, um.saldos, linha)
    const ofertaCentavos = emAberto + encargosCentavos
    const diferenca = Math.abs(ofertaCentavos - linha.valorCentavos)
    if (diferenca > folga || diferenca > folgaDoTitulo(umaFatura(um.fatura))) continue
    const { fatura, vence, valorCentavos, saldos, entre } = um
    // Campo a campo: feitas com `...`, são seis vezes mais lentas.
    achadas.push({
      fatura,
      vence,
      valorCentavos,
      saldos,
      entre,
      exata: !diferenca,
      comoNaNota,
      ofertaCentavos,
      encargosCentavos,
    })
  }
  return achadas
}

function comoSeOferece(achada: Achada, { data, valorCentavos }: LinhaQueEntra): Candidato {
  const { fatura, saldos, vence, comoNaNota, ofertaCentavos, encargosCentavos } = achada
  const pelaLei = saldos.noDia !== saldos.pelaNota && !comoNaNota ? ' — retenção pela lei do pagamento' : ''
  const oferta = {
    lado: 'fatura',
    id: fatura.id,
    descricao: `${descricaoDaFatura(fatura)}${pelaLei}${encargosCentavos ? ' — com multa e juros' : ''}`,
    valorCentavos: ofertaCentavos,
    data: vence,
    doEvento: ehDosEventos(fatura),
    encargosCentavos,
  } as const
  return comoCandidato({ oferta, distanciaDias: distanciaEmDias(vence, data) }, valorCentavos)
}

/** As do valor da linha e as de valor parecido, com as que ainda não se emitiram à parte. */
function separar(achadas: readonly Achada[]) {
  const comValor = (exato: boolean) => {
    const delas = achadas.filter(um => um.exata === exato)
    return { emitidas: delas.filter(um => !ehPrevista(um)), previstas: delas.filter(ehPrevista) }
  }
  return { exatas: comValor(true), parecidas: comValor(false) }
}

/** A fatura é esta, se o cliente reteve o que ela não dizia, ou não reteve o que ela dizia. */
function outraRetencao(um: Aberta, linha: LinhaQueEntra, sabeSeQuem: boolean): string | null {
  const { data, valorCentavos } = linha
  const { fatura, saldos } = um
  const bruto = brutoDaFatura(fatura)
  if (ehDosEventos(fatura)) return null
  const dizer = (como: string, seFoi: string) =>
    `${sabeSeQuem ? 'É' : 'Pode ser'} a ${aFatura(um)} ${como}. Se o cliente ${seFoi}, informe-o em "Retenções do cliente" e case a linha.`
  if (valorCentavos === bruto) return dizer('sem retenção nenhuma', 'não reteve')
  const daNota = retencoesDaFatura(fatura)?.totalRetidoCentavos ?? 0
  const comOutra = (retido: number, pct: number, mais = '') =>
    dizer(`com outra retenção: ${formatarCentavos(retido)}, ${percentualEmTexto(pct)} do bruto${mais}`, 'reteve assim')
  // Em vez do que a nota dizia, ou além disso.
  for (const devia of [saldos.pelaNota + daNota, saldos.pelaNota, saldos.noDia]) {
    const retido = devia - valorCentavos
    const pct = percentualRetido([bruto], retido, data)
    if (pct) return comOutra(retido, pct)
  }
  if (!sabeSeQuem || um.vence >= data) return null
  const semRetencao = saldos.pelaNota + daNota
  const atrasada = retencoesPossiveis(bruto, data).find(
    ({ centavos }) => multaEJurosNaLinha(fatura, semRetencao - centavos, linha) > 0,
  )
  return atrasada ? comOutra(atrasada.centavos, atrasada.total, ', e com a multa e os juros') : null
}

/** De mais do que estas, já se acharia por acaso uma retenção. */
const MAIS_RETIDAS_JUNTAS = 3
/** A administradora deve às dezenas, e três delas, menos um tributo qualquer, são quase todos os valores. */
const AS_MAIS_ANTIGAS = 12

/** As que ele pagou juntas, retendo o que nenhuma delas dizia; das que servem, as mais antigas. */
function outraRetencaoDeVarias(devidas: readonly Aberta[], { data, valorCentavos }: LinhaQueEntra): string | null {
  const faturas = devidas
    .filter(um => !ehDosEventos(um.fatura))
    .toSorted((a, b) => a.vence.localeCompare(b.vence))
    .slice(0, AS_MAIS_ANTIGAS)
  const quais = (umas: readonly Aberta[]) => emLista(umas.map(um => aFatura(um).replace('fatura ', '')))
  function procurar(juntas: readonly Aberta[], seguinte: number): string | null {
    const retido = somaDe(juntas, um => um.saldos.pelaNota) - valorCentavos
    if (retido > valorCentavos * COM_OUTRA_RETENCAO) return null
    const semRetencao = juntas.filter(({ fatura }) => !retencoesDaFatura(fatura)?.totalRetidoCentavos)
    const brutos = semRetencao.map(({ fatura }) => brutoDaFatura(fatura))
    const pct = juntas[1] && brutos[0] && retido > 0 && percentualRetido(brutos, retido, data)
    if (pct)
      return `São as faturas ${quais(juntas)}, com outra retenção: ${formatarCentavos(retido)}, ${percentualEmTexto(pct)} do bruto de ${quais(semRetencao)}. Se o cliente reteve assim, informe-o em "Retenções do cliente" e ${CASE_A_LINHA}`
    if (juntas.length === MAIS_RETIDAS_JUNTAS) return null
    for (let i = seguinte; i < faturas.length; i++) {
      const texto = procurar([...juntas, faturas[i]!], i + 1)
      if (texto) return texto
    }
    return null
  }
  return procurar([], 0)
}

/** O que se oferece a quem escolhe à mão: um empréstimo também tem muitas vezes a soma do que alguém deve. */
export const combinacoesDaLinha = (
  linha: TransacaoDoExtrato,
  titulos: readonly TituloParaCombinar[],
  quem: QuemSeConhece,
) => {
  const doBanco = linha.valorCentavos > 0 && quemPagou(linha, quem).pelo === 'banco'
  return buscarCombinacoes({ ...linha, titulos: doBanco ? [] : titulos })
}

function asQueElePagaJuntas(conjunto: readonly TituloParaCombinar[], sabeSeQuem: boolean): Recado {
  const numeros = conjunto.map(um => um.descricao.replace('Fatura ', ''))
  const deQuem = sabeSeQuem ? '' : `Pode ser de ${conjunto[0]!.donoNome}. `
  const texto = `${deQuem}O cliente deve as faturas ${emLista(numeros)}, que juntas são este valor: ${CASE_A_LINHA}`
  return { texto, juntas: conjunto.map(({ id }) => id) }
}

/** Uma parte de uma fatura, ou o resto de uma que venceu há meses, também não é uma venda nova. */
const oQueEleDeve = (deve: Aberta): Recado => ({
  texto: `O cliente deve ${formatarCentavos(deve.valorCentavos)} da ${aFatura(deve)}, com vencimento em ${diaBr(deve.vence)}. Se é este dinheiro, escolha-a em "conciliar uma parte": criar um recebimento o contaria duas vezes.`,
  juntas: [deve.fatura.id],
})

export interface Divida {
  /** O que deve quem pagou, do mais antigo ao mais novo, antes do que devem os outros. */
  candidatos: readonly Candidato[]
  /** A fatura que a linha quita sem ninguém olhar. */
  certa: Candidato | null
  /** Quantas linhas deste valor podem ser dele, e não de alguém por quem também pague. */
  vezes: number
  /** O que se diz, e se marca, na falta de uma fatura do valor da linha. */
  recado: Recado | null
  /** Se ele pode ter pagado outra vez esta fatura, que já se recebeu. */
  pagouDeNovo: (recebida: Fatura) => boolean
  /** Nenhum cliente pagou nada: também não é o que se recebeu à mão. */
  doBanco?: true
}

const SEM_DIVIDA: Divida = { candidatos: [], certa: null, vezes: 0, recado: null, pagouDeNovo: () => false }

/** Prepara uma vez o que se deve à casa, e devolve quem diz, de cada linha que entra, quem pagou e o que ele deve. */
export function procuradorDaDivida(livros: QuemDeve) {
  const { nomesDeClientes, contas = [], contaId } = livros
  const { noDia, quemPaga } = procuradorDoAReceber(livros)
  const empresaDaConta = contas.find(({ id }) => id === contaId)?.empresaId

  /** O que entra na conta de uma empresa paga antes o que se deve a ela. */
  function osDaContaPrimeiro(achadas: readonly Achada[]): Achada[] {
    const ehDaConta = ({ fatura }: Achada) => passaNaEmpresa(fatura.empresaId, empresaDaConta)
    return [...achadas.filter(ehDaConta), ...achadas.filter(um => !ehDaConta(um))]
  }

  function conjuntosDestes(titulos: readonly TituloParaCombinar[], { data, valorCentavos }: LinhaQueEntra) {
    return buscarCombinacoes({ valorCentavos, data, titulos, maximoDeSugestoes: Infinity })
      .combinacoes.map(um => um.titulos)
      .filter(um => um[1])
  }

  /** As faturas de um só que, juntas, são a linha: das que servem, as mais antigas. */
  function juntas(linha: LinhaQueEntra, ids: readonly string[]) {
    const { devemEstes, queSomam } = noDia(linha.data)
    const achados = ids.length ? conjuntosDestes(devemEstes(ids).paraJuntar(), linha) : queSomam(linha.valorCentavos)
    if (new Set(achados.map(([um]) => um!.donoId)).size !== 1) return null
    const conjuntos = achados.map(um => um.toSorted((a, b) => a.data.localeCompare(b.data)))
    const quando = (um: (typeof conjuntos)[number]) => um.map(({ data }) => data).join()
    return conjuntos.sort((a, b) => quando(a).localeCompare(quando(b)))[0]!
  }

  /** O que se diz de quem não deve nenhuma fatura deste valor, nem várias que o somem. */
  function recadoSemIgual(linha: LinhaQueEntra, quem: QuemPagou, deles: readonly Aberta[], haParecida: boolean) {
    const { clientes: ids, pelo } = quem
    const emitidas = deles.filter(um => !ehPrevista(um))
    const retidas = emitidas.flatMap(um => {
      const texto = outraRetencao(um, linha, ids.length > 0)
      return texto ? { ...um, texto } : []
    })
    if (donosDe(retidas).size === 1) return { texto: retidas[0]!.texto }
    if (haParecida || !ids.length) return null
    const ate = somarDias(linha.data, JANELA_DE_DIAS)
    const esperadas = emitidas.filter(um => um.vence <= ate)
    const deVarias = outraRetencaoDeVarias(esperadas, linha)
    if (deVarias) return { texto: deVarias }
    const maiores = esperadas.filter(um => um.valorCentavos > linha.valorCentavos)
    // De vários com o mesmo começo de nome, não se sabe de quem é a parte.
    if (pelo === 'nome' && ids[1] && donosDe(maiores).size !== 1) return null
    // Quem paga um pouco a menos descontou alguma coisa da que é quase deste valor, e não pagou uma parte de outra muito maior.
    const quaseDeste = maiores.filter(um => um.valorCentavos * (1 - MAIOR_RETENCAO) <= linha.valorCentavos)
    const podemSer = quaseDeste.length ? quaseDeste : maiores
    // De dois contratos que vencem no mesmo dia, antes o que menos se desconta.
    const [primeira] = podemSer
      .filter(um => um.vence === podemSer[0]!.vence && um.fatura.clienteId === podemSer[0]!.fatura.clienteId)
      .sort((a, b) => a.valorCentavos - b.valorCentavos)
    const menores = esperadas
      .filter(um => um.valorCentavos < linha.valorCentavos)
      .sort((a, b) => b.valorCentavos - a.valorCentavos)
    const venceu = (um: Aberta) => um.vence <= linha.data
    const comJuros = menores.filter(um => linha.valorCentavos - um.valorCentavos <= linha.valorCentavos * MAIS_ENCARGOS)
    // O mês em atraso já se pode ter quitado com outra linha, e os juros dele vêm com o que ainda vai vencer.
    const deve = comJuros.find(venceu) ?? comJuros[0] ?? primeira ?? menores.find(venceu)
    return deve ? oQueEleDeve(deve) : null
  }

  return (linha: LinhaQueEntra): Divida => {
    const { data, valorCentavos, memo } = linha
    if (valorCentavos <= 0) return SEM_DIVIDA
    const quem = quemPagou(linha, livros)
    const { clientes: ids, pelo, emDuvida } = quem
    if (pelo === 'banco') return { ...SEM_DIVIDA, doBanco: true }
    const { comValorPerto, devemEstes, cobrancasDe } = noDia(data)
    const { abertas: deles, faturas: saoDeles } = devemEstes(ids)
    const dosOutros = achar(comValorPerto(valorCentavos, COM_ENCARGOS), linha, pelo !== 'ninguem')
      .filter(({ fatura }) => !saoDeles.has(fatura))
      .sort((a, b) => a.vence.localeCompare(b.vence))
    const { exatas, parecidas } = separar(osDaContaPrimeiro(pelo === 'ninguem' ? dosOutros : achar(deles, linha)))
    const outras = separar(pelo === 'ninguem' ? [] : dosOutros).exatas
    const umSo = donosDe(exatas.emitidas).size === 1 ? exatas.emitidas[0]! : null
    const outrosDevem = outras.emitidas.length > 0
    // O banco abrevia os nomes: entre os que começam do mesmo modo, só o documento escolhe.
    const chamaSeIgual = (fatura: Fatura) => nomeAparece(nomesDeClientes?.get(fatura.clienteId) ?? '', memo)
    const podeSerEste = ({ fatura }: Aberta) => !nomesDeClientes?.has(fatura.clienteId) || chamaSeIgual(fatura)
    const semDuvida = !emDuvida && !(pelo === 'nome' && outras.emitidas.some(podeSerEste))
    const podeSerCobranca = cobrancasDe(valorCentavos).some(
      ([um]) => pelo === 'ninguem' || deles.some(({ fatura }) => fatura === um!.fatura),
    )
    const temRecado = pelo !== 'de fora' && !exatas.emitidas.length && !exatas.previstas.length
    const conjunto = temRecado ? juntas(linha, ids) : null
    const haParecida = parecidas.emitidas.length > 0
    const podemSer = () => (ids.length || haParecida ? deles : comValorPerto(valorCentavos, COM_OUTRA_RETENCAO))
    const [emitidas, previstas] = (['emitidas', 'previstas'] as const).map(quais =>
      [exatas, parecidas, outras].flatMap(de => de[quais]),
    )
    const candidatos = [...emitidas!, ...previstas!].slice(0, MAIS_CANDIDATOS).map(um => comoSeOferece(um, linha))
    return {
      candidatos,
      certa: semDuvida && umSo && !podeSerCobranca ? candidatos[0]! : null,
      vezes: outrosDevem ? exatas.emitidas.length : Infinity,
      recado: conjunto
        ? asQueElePagaJuntas(conjunto, ids.length > 0)
        : temRecado
          ? recadoSemIgual(linha, quem, podemSer(), haParecida)
          : null,
      pagouDeNovo(recebida) {
        const { clienteId } = recebida
        // Da que só se recebeu em parte, vem agora o resto; e há quem junte as de cada mês, que somam sempre o mesmo.
        if (!faturaPaga(recebida) || conjunto?.every(um => um.data <= data)) return false
        const ehDele = ids.length
          ? ids.includes(clienteId) || ids.includes(quemPaga(recebida))
          : umSo?.fatura.clienteId === clienteId || chamaSeIgual(recebida)
        // Quem ainda deve uma igual, já vencida, paga atrasado; e a que vence com a que pagou é a de outro contrato.
        const ate = [data, recebida.dataVencimento ?? ''].sort().at(-1)!
        return ehDele && !exatas.emitidas.some(um => um.fatura.clienteId === clienteId && um.vence <= ate)
      },
    }
  }
}
