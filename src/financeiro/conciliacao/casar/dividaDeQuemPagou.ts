import type { Cliente } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada, faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { pagadorPelosCadastros } from '@/faturamento/cobrar/agrupada/juntar'
import { brutoDaFatura, saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { parteDe } from '@/faturamento/retencoes/contas'
import { saldoSePagoEm } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { type Cadastrado, donosDoDocumento, donosPeloNome, type PorDocumento } from '../linhas/donoDoDocumento'
import { documentoDoMemo, nomeAparece } from '../linhas/memo'
import type { FuncionarioDaLinha, LinhaLida } from '../linhas/tipos'
import { type Candidato, comoCandidato, MAIS_CANDIDATOS, primeiraDesde } from './agendaDeTitulos'
import { buscarCombinacoes, conjuntosPorSoma, paraCombinar } from './combinacoes'
import { CASE_A_LINHA } from './contasJuntas'
import type { Recado } from './jaNosLivros'
import {
  descricaoDoTitulo,
  distanciaEmDias,
  ehDosEventos,
  folgaDoTitulo,
  folgaDoValor,
  JANELA_DE_DIAS,
  MAIS_ENCARGOS,
  saldoNaLinha,
} from './titulo'

export interface QuemDeve {
  faturas: readonly Fatura[]
  /** Quem o banco pode nomear; sem ele, nunca se sabe quem pagou. */
  cadastrados?: PorDocumento
  nomesDeClientes?: ReadonlyMap<string, string>
  /** Dizem quem paga pelos outros. */
  clientes?: readonly Cliente[]
  contratos?: readonly Contrato[]
  /** Pelo CPF. */
  funcionarios?: ReadonlyMap<string, FuncionarioDaLinha>
}

export type LinhaQueEntra = Pick<LinhaLida, 'data' | 'valorCentavos' | 'memo'> &
  Partial<Pick<LinhaLida, 'documentoDigitos' | 'funcionario'>> & {
    /** De quem alguém já disse que é o dinheiro. */
    clienteId?: string | null
  }

interface QuemPagou {
  /** Os que podem ser, do mais certo ao menos. */
  clientes: readonly string[]
  /** `ninguem`: não se sabe, e pode ser qualquer um. `de fora`: alguém que se conhece, e não é cliente. */
  pelo: 'documento' | 'nome' | 'ninguem' | 'de fora'
  /** A linha diz mais do que uma pessoa. */
  emDuvida?: boolean
}

const clientesDe = (donos: readonly Cadastrado[]) => [...new Set(donos.flatMap(({ clienteId }) => clienteId ?? []))]

function quemPagou(linha: LinhaQueEntra, { cadastrados, funcionarios }: QuemDeve): QuemPagou {
  const { memo, clienteId, documentoDigitos: digitos = documentoDoMemo(memo)?.digitos } = linha
  if (clienteId) return { clientes: [clienteId], pelo: 'documento' }
  if (!cadastrados) return { clientes: [], pelo: 'ninguem' }
  const funcionario = linha.funcionario ?? funcionarios?.get(digitos ?? '')
  const donos = donosDoDocumento({ memo, documentoDigitos: digitos, funcionario }, cadastrados)
  const clientes = clientesDe(donos)
  if (!digitos) return { clientes, pelo: clientes.length ? 'nome' : donos.length ? 'de fora' : 'ninguem' }
  const nomeados = donosPeloNome(memo, cadastrados)
  if (!donos.length) {
    // Quem tem no cadastro outro documento só se chama do mesmo modo.
    const semDocumento = clientesDe(nomeados.filter(({ documento }) => !documento))
    return { clientes: semDocumento, pelo: semDocumento.length ? 'nome' : 'ninguem' }
  }
  if (!clientes.length) return { clientes, pelo: 'de fora' }
  // O banco que liquida um boleto também põe na linha o documento dele.
  const peloNome = clientesDe(nomeados)
  const deOutro = peloNome.length > 0 && !peloNome.some(id => clientes.includes(id))
  return {
    clientes: deOutro ? [...clientes, ...peloNome] : clientes,
    pelo: 'documento',
    emDuvida: deOutro || !!funcionario,
  }
}

/** Quem não diz quem é pode ser qualquer um, mas não por uma fatura que já ninguém esperava. */
const DIAS_DE_QUEM_NAO_SE_CONHECE = 60

/** Quanto o saldo pode distar do valor da linha. */
const [COM_ENCARGOS, COM_OUTRA_RETENCAO] = [0.05, 0.25]

interface Aberta {
  fatura: Fatura
  vence: Dia
  /** O saldo, se for paga no dia da linha. */
  valorCentavos: number
  saldos: { pelaNota: number; noDia: number }
}

/** Uma do valor da linha, ou de valor parecido. */
interface Achada extends Aberta {
  exata: boolean
  comoNaNota: boolean
  /** O que se oferece, já com os encargos. */
  ofertaCentavos: number
  encargosCentavos: number
}

const aFatura = ({ fatura }: Aberta) => descricaoDoTitulo('fatura', fatura).replace('Fatura', 'fatura')
const ehPrevista = ({ fatura }: Aberta) => faturaPrevista(fatura)
const donosDe = (faturas: readonly Aberta[]) => new Set(faturas.map(({ fatura }) => fatura.clienteId || fatura.id))
const jaSeEspera = ({ vence }: Aberta, { data }: LinhaQueEntra) => vence <= somarDias(data, JANELA_DE_DIAS)

function achar(quais: readonly Aberta[], linha: LinhaQueEntra, soExatas = false): Achada[] {
  const folga = soExatas ? 0 : folgaDoValor(linha.valorCentavos)
  const achadas: Achada[] = []
  for (const um of quais) {
    // De milhares, as que já são maiores do que a linha não têm juros a contar.
    if (Math.min(um.saldos.noDia, um.saldos.pelaNota) > linha.valorCentavos + folga) continue
    const { emAberto, comoNaNota, encargosCentavos } = saldoNaLinha(um.fatura, um.saldos, linha)
    const ofertaCentavos = emAberto + encargosCentavos
    const diferenca = Math.abs(ofertaCentavos - linha.valorCentavos)
    if (diferenca > folga || diferenca > folgaDoTitulo('fatura', um.fatura)) continue
    const { fatura, vence, valorCentavos, saldos } = um
    // Campo a campo: feitas com `...`, são seis vezes mais lentas.
    achadas.push({
      fatura,
      vence,
      valorCentavos,
      saldos,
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
    descricao: `${descricaoDoTitulo('fatura', fatura)}${pelaLei}${encargosCentavos ? ' — com multa e juros' : ''}`,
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

const OUTRAS_RETENCOES = [1, 4.65, 5, 11]

/** A fatura é esta, se o cliente reteve o que ela não dizia, ou não reteve o que ela dizia. */
function outraRetencao(um: Aberta, { valorCentavos }: LinhaQueEntra): string | null {
  const { fatura, saldos } = um
  const bruto = brutoDaFatura(fatura)
  if (ehDosEventos(fatura)) return null
  const dizer = (como: string, seFoi: string) =>
    `É a ${aFatura(um)} ${como}. Se o cliente ${seFoi}, informe-o em "Retenções do cliente" e case a linha.`
  if (valorCentavos === bruto) return dizer('sem retenção nenhuma', 'não reteve')
  for (const pct of OUTRAS_RETENCOES) {
    // A milhares de faturas, a conta certa só se faz às que passam perto.
    const passaPerto = (saldo: number) => Math.abs(saldo - (bruto * pct) / 100 - valorCentavos) <= 1
    if (!passaPerto(saldos.noDia) && !passaPerto(saldos.pelaNota)) continue
    const retido = parteDe(bruto, pct)
    if ([saldos.noDia, saldos.pelaNota].includes(valorCentavos + retido))
      return dizer(
        `com outra retenção: ${formatarCentavos(retido)}, ${percentualEmTexto(pct)} do bruto`,
        'reteve assim',
      )
  }
  return null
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
}

const SEM_DIVIDA: Divida = { candidatos: [], certa: null, vezes: 0, recado: null, pagouDeNovo: () => false }

/** Prepara uma vez o que se deve à casa, e devolve quem diz, de cada linha que entra, quem pagou e o que ele deve. */
export function procuradorDaDivida(livros: QuemDeve) {
  const { faturas, clientes = [], contratos = [], nomesDeClientes } = livros

  function preparar() {
    const pagadorDe = pagadorPelosCadastros(contratos, clientes)
    const abertas = faturas
      .filter(fatura => fatura.dataVencimento && !faturaCancelada(fatura) && !faturaPaga(fatura))
      .sort((a, b) => a.dataVencimento!.localeCompare(b.dataVencimento!))
    return {
      abertas,
      pagadorDe,
      doCliente: agruparPor(abertas, ({ clienteId }) => clienteId),
      doPagador: agruparPor(abertas, fatura => pagadorDe(fatura) !== fatura.clienteId && pagadorDe(fatura)),
    }
  }
  let preparado: ReturnType<typeof preparar> | undefined

  const noDia = (quais: readonly Fatura[], dia: Dia): Aberta[] =>
    quais
      .map(fatura => {
        const saldos = { pelaNota: saldoDaFatura(fatura), noDia: saldoSePagoEm(fatura, dia) }
        return { fatura, vence: fatura.dataVencimento!.slice(0, 10), valorCentavos: saldos.noDia, saldos }
      })
      .filter(({ valorCentavos }) => valorCentavos > 0)

  const paraJuntar = (quais: readonly Aberta[], dia: Dia) =>
    quais.filter(um => !ehPrevista(um)).map(({ fatura }) => paraCombinar('fatura', fatura, dia, nomesDeClientes))

  function prepararODia(dia: Dia) {
    const [de, ate] = [somarDias(dia, -DIAS_DE_QUEM_NAO_SE_CONHECE), somarDias(dia, JANELA_DE_DIAS)]
    const perto = preparado!.abertas.filter(({ dataVencimento: vence }) => vence! >= de && vence!.slice(0, 10) <= ate)
    const porValor = noDia(perto, dia).sort((a, b) => a.valorCentavos - b.valorCentavos)
    let conjuntos: ReturnType<typeof conjuntosPorSoma> | undefined
    return {
      /** De milhares, só as que podem ter este valor. */
      comValorPerto(valorCentavos: number, diferenca: number): Aberta[] {
        const [desde, ate] = [1 - diferenca, 1 + diferenca].map(vezes => primeiraDesde(porValor, valorCentavos * vezes))
        return porValor.slice(desde, ate)
      },
      queSomam(valorCentavos: number) {
        conjuntos ??= conjuntosPorSoma(paraJuntar(porValor, dia))
        return conjuntos.get(valorCentavos) ?? []
      },
    }
  }
  const dias = new Map<Dia, ReturnType<typeof prepararODia>>()
  function devemTodosEm(dia: Dia) {
    if (!dias.has(dia)) dias.set(dia, prepararODia(dia))
    return dias.get(dia)!
  }

  /** As próprias antes das de quem paga por outros. */
  const devemEstes = (ids: readonly string[], dia: Dia): Aberta[] => {
    const { doCliente, doPagador } = preparado!
    return noDia([...new Set([doCliente, doPagador].flatMap(de => ids.flatMap(id => de.get(id) ?? [])))], dia)
  }

  function conjuntosDestes(deles: readonly Aberta[], { data, valorCentavos }: LinhaQueEntra, ids: readonly string[]) {
    const pagadorDe = new Map(deles.map(({ fatura }) => [fatura.id, preparado!.pagadorDe(fatura)]))
    const titulos = paraJuntar(deles, data).map(um => {
      const pagador = pagadorDe.get(um.id)!
      return ids.includes(pagador) ? { ...um, donoId: pagador } : um
    })
    return buscarCombinacoes({ valorCentavos, data, titulos, maximoDeSugestoes: Infinity })
      .combinacoes.map(um => um.titulos)
      .filter(um => um[1])
  }

  /** As faturas de um só que, juntas, são a linha: das que servem, as mais antigas. */
  function juntas(deles: readonly Aberta[], linha: LinhaQueEntra, ids: readonly string[]) {
    const achados = ids.length
      ? conjuntosDestes(deles, linha, ids)
      : devemTodosEm(linha.data).queSomam(linha.valorCentavos)
    if (new Set(achados.map(([um]) => um!.donoId)).size !== 1) return null
    const conjuntos = achados.map(um => um.toSorted((a, b) => a.data.localeCompare(b.data)))
    const quando = (um: (typeof conjuntos)[number]) => um.map(({ data }) => data).join()
    return conjuntos.sort((a, b) => quando(a).localeCompare(quando(b)))[0]!
  }

  /** O que se diz de quem não deve nenhuma fatura deste valor. */
  function recadoSemIgual(linha: LinhaQueEntra, quem: QuemPagou, deles: readonly Aberta[], haParecida: boolean) {
    const { clientes: ids, pelo } = quem
    const conjunto = juntas(deles, linha, ids)
    if (conjunto) {
      const numeros = conjunto.map(um => um.descricao.replace('Fatura ', ''))
      const deQuem = ids.length ? '' : `Pode ser de ${conjunto[0]!.donoNome}. `
      const texto = `${deQuem}O cliente deve as faturas ${emLista(numeros)}, que juntas são este valor: ${CASE_A_LINHA}`
      return { texto, juntas: conjunto.map(({ id }) => id) }
    }
    const emitidas = deles.filter(um => !ehPrevista(um))
    const retidas = emitidas.flatMap(um => {
      const texto = outraRetencao(um, linha)
      return texto ? { ...um, texto } : []
    })
    if (donosDe(retidas).size === 1) return { texto: retidas[0]!.texto }
    if (haParecida || !ids.length) return null
    const vencidas = emitidas.filter(um => um.vence <= linha.data).sort((a, b) => b.valorCentavos - a.valorCentavos)
    const comOsJurosDele = vencidas.find(um => {
      const aMais = linha.valorCentavos - um.valorCentavos
      return aMais > 0 && aMais <= linha.valorCentavos * MAIS_ENCARGOS
    })
    const maiores = emitidas.filter(um => um.valorCentavos > linha.valorCentavos && jaSeEspera(um, linha))
    // De vários com o mesmo começo de nome, não se sabe de quem é a parte.
    if (pelo === 'nome' && ids[1] && donosDe(maiores).size !== 1) return null
    // De dois contratos que vencem no mesmo dia, antes o que menos se desconta.
    const [primeira] = maiores
      .filter(um => um.vence === maiores[0]!.vence && um.fatura.clienteId === maiores[0]!.fatura.clienteId)
      .sort((a, b) => a.valorCentavos - b.valorCentavos)
    const deve = comOsJurosDele ?? primeira ?? vencidas[0]
    return deve ? oQueEleDeve(deve) : null
  }

  return (linha: LinhaQueEntra): Divida => {
    const { data, valorCentavos, memo } = linha
    if (valorCentavos <= 0) return SEM_DIVIDA
    preparado ??= preparar()
    const quem = quemPagou(linha, livros)
    const { clientes: ids, pelo, emDuvida } = quem
    const { comValorPerto } = devemTodosEm(data)
    const deles = devemEstes(ids, data)
    const saoDeles = new Set(deles.map(({ fatura }) => fatura.id))
    const dosOutros = achar(comValorPerto(valorCentavos, COM_ENCARGOS), linha, pelo !== 'ninguem')
      .filter(({ fatura }) => !saoDeles.has(fatura.id))
      .sort((a, b) => a.vence.localeCompare(b.vence))
    const { exatas, parecidas } = separar(pelo === 'ninguem' ? dosOutros : achar(deles, linha))
    const outras = separar(pelo === 'ninguem' ? [] : dosOutros).exatas
    const umSo = donosDe(exatas.emitidas).size === 1 ? exatas.emitidas[0]! : null
    const outrosDevem = outras.emitidas.length > 0
    // O banco abrevia os nomes: entre os que começam do mesmo modo, só o documento escolhe.
    const chamaSeIgual = (fatura: Fatura) => nomeAparece(nomesDeClientes?.get(fatura.clienteId) ?? '', memo)
    const podeSerEste = ({ fatura }: Aberta) => !nomesDeClientes?.has(fatura.clienteId) || chamaSeIgual(fatura)
    const semDuvida = !emDuvida && !(pelo === 'nome' && outras.emitidas.some(podeSerEste))
    const temRecado = pelo !== 'de fora' && !exatas.emitidas.length && !exatas.previstas.length
    const haParecida = parecidas.emitidas.length > 0
    const podemSer = () => (ids.length || haParecida ? deles : comValorPerto(valorCentavos, COM_OUTRA_RETENCAO))
    const [emitidas, previstas] = (['emitidas', 'previstas'] as const).map(quais =>
      [exatas, parecidas, outras].flatMap(de => de[quais]),
    )
    const candidatos = [...emitidas!, ...previstas!].slice(0, MAIS_CANDIDATOS).map(um => comoSeOferece(um, linha))
    return {
      candidatos,
      certa: semDuvida && umSo ? candidatos[0]! : null,
      vezes: outrosDevem ? exatas.emitidas.length : Infinity,
      recado: temRecado ? recadoSemIgual(linha, quem, podemSer(), haParecida) : null,
      pagouDeNovo(recebida) {
        const { clienteId } = recebida
        const ehDele = ids.length
          ? ids.includes(clienteId) || ids.includes(preparado!.pagadorDe(recebida))
          : umSo?.fatura.clienteId === clienteId || chamaSeIgual(recebida)
        // Quem ainda deve uma igual, já vencida, paga atrasado.
        return ehDele && !exatas.emitidas.some(um => um.fatura.clienteId === clienteId && um.vence <= data)
      },
    }
  }
}
