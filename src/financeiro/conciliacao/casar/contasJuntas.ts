import type { Dia } from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, estaEmRemessa } from '@/data/lancamentos/despesa'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { diariaPorPagarDoId, podeSerDaNoite } from '@/eventos/livros/diariasPorPagar'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { saldoAPagar } from '../../saldoDaDespesa'
import { pagaSeEmPartes } from '../linhas/folha'
import { documentoDoMemo, nomeAparece } from '../linhas/memo'
import type { LinhaPorExplicar } from './baixasDaLinha'
import { conjuntosPorSoma, JANELA_DAS_COMBINACOES, paraCombinar, type TituloParaCombinar } from './combinacoes'
import { nomeiaQuemRecebeu } from './dinheiroQueVolta'
import type { Recado } from './jaNosLivros'
import { ehOArquivoInteiro, remessaDoPix } from './pixDasRemessas'
import { distanciaEmDias, ehDosEventos, umaDespesa } from './titulo'
import { procuradorDeTributos } from './tributosJuntos'

/** Cada diária uma vez, como o arquivo a pagaria; ou inteira, que é como muitos a pagam pelo celular. */
function daFila(despesas: readonly Despesa[], inteiras: boolean): Despesa[] {
  const porDiaria = new Map<string, Despesa>()
  for (const despesa of despesas) {
    const diaria = diariaPorPagarDoId(despesa.id)
    if (!diaria || (diaria.inteira && !inteiras)) continue
    // A que não tem desconto só se mostra de uma maneira.
    if (diaria.inteira || !porDiaria.has(diaria.presencaId)) porDiaria.set(diaria.presencaId, despesa)
  }
  return [...porDiaria.values()]
}

const comoTitulo = (um: Despesa) => paraCombinar(umaDespesa(um), '')
const combinaveis = (quais: readonly Despesa[]) => quais.map(comoTitulo)
const idsDe = (juntas: readonly { id: string }[]) => juntas.map(({ id }) => id)

function porPagarJuntas(quais: string, juntas: readonly TituloParaCombinar[]): Recado {
  const dias = emLista([...new Set(juntas.map(um => um.data).sort())].map(diaEMes))
  const sao = `São ${juntas.length} ${quais} por pagar, que vencem em ${dias}`
  return { texto: `${sao}: ${CASE_A_LINHA}`, antesDeSePagar: `${sao}. Se é isto,`, juntas: idsDe(juntas) }
}

/** Quem trabalhou várias noites recebe muitas vezes um Pix só, que não tem o valor de nenhuma. */
function procuradorDeDiarias(despesas: readonly Despesa[]) {
  const conjuntos = conjuntosPorSoma(combinaveis(daFila(despesas, false)))
  const haInteiras = despesas.some(({ id }) => diariaPorPagarDoId(id)?.inteira)
  const inteiros = haInteiras ? conjuntosPorSoma(combinaveis(daFila(despesas, true))) : null
  return ({ data, valorCentavos, memo }: LinhaPorExplicar): Recado | null => {
    const acharEm = (quais: typeof conjuntos | null) =>
      quais
        ?.get(-valorCentavos)
        ?.find(um => nomeAparece(um[0]!.donoNome, memo) && um.every(diaria => podeSerDaNoite(diaria.data, data)))
    const comDesconto = acharEm(conjuntos)
    const juntas = comDesconto ?? acharEm(inteiros)
    if (!juntas) return null
    const noites = emLista(juntas.map(diaria => diaEMes(diaria.data)).sort())
    const inss = comDesconto ? '' : ' sem o desconto do INSS'
    const texto = `Somam este valor as diárias de ${juntas[0]!.donoNome} por pagar${inss}, de ${noites}: case-as em "Este pagamento cobre mais de um lançamento".`
    return { texto, juntas: idsDe(juntas) }
  }
}

/** Quantos dias o banco pode levar a debitar um arquivo de pagamentos. */
const DIAS_DO_ARQUIVO = 3
const MAIS_DE_UM_FORNECEDOR = 3
export const EM_VARIAS = '"Este pagamento cobre mais de um lançamento, ou conciliar uma parte"'
export const CASE_A_LINHA = `case a linha com elas em ${EM_VARIAS}.`

interface Arquivo {
  /** "São as 3 contas do arquivo PG0612.REM, de 12/06/2026". */
  oQueE: string
  em: Dia
  contas: readonly Despesa[]
}

const deFornecedores = (abertas: readonly Despesa[]): Arquivo[] =>
  [...agruparPor(abertas.filter(estaEmRemessa), ({ remessa }) => remessa!.arquivoId).values()].flatMap(contas => {
    const { arquivo, arquivoId, dataPagamento: em } = contas[0]!.remessa!
    const oQueE = `São as ${contas.length} contas do arquivo ${arquivo}, de ${diaBr(em)}`
    return arquivoId && contas[1] ? { oQueE, em, contas } : []
  })

/** O arquivo inteiro, que também é uma conta, tem a soma dos Pix que leva. */
function deDiarias(despesas: readonly Despesa[]): Arquivo[] {
  const abertas = despesas.filter(um => ehDosEventos(um) && !diariaPorPagarDoId(um.id) && saldoAPagar(um) > 0)
  const porRemessa = agruparPor(abertas, ({ id }) => remessaDoPix(id).remessaId)
  return abertas.filter(ehOArquivoInteiro).map(({ id, descricao, dataVencimento }) => ({
    oQueE: `É a ${descricao!.replace('Remessa', 'remessa')}`,
    em: dataVencimento!,
    contas: porRemessa.get(remessaDoPix(id).remessaId)!.filter(um => !ehOArquivoInteiro(um)),
  }))
}

const doDia = ({ em }: Arquivo, { data }: LinhaPorExplicar) => distanciaEmDias(em, data) <= DIAS_DO_ARQUIVO

/** Há bancos que debitam de uma vez o arquivo de pagamentos inteiro. */
function procuradorDeArquivos(arquivos: readonly Arquivo[]) {
  const porSoma = agruparPor(arquivos, ({ contas }) => somaDe(contas, saldoAPagar))
  return (linha: LinhaPorExplicar): Recado | null => {
    const achado = porSoma.get(-linha.valorCentavos)?.find(um => doDia(um, linha))
    return achado ? { texto: `${achado.oQueE}: ${CASE_A_LINHA}`, juntas: idsDe(achado.contas) } : null
  }
}

/** E não debitam o pagamento que recusaram. */
function procuradorDeArquivosMenosUma(arquivos: readonly Arquivo[]) {
  const porSoma = agruparPor(
    arquivos
      .filter(({ contas }) => contas[2])
      .flatMap(arquivo => {
        const total = somaDe(arquivo.contas, saldoAPagar)
        const porValor = agruparPor(arquivo.contas, saldoAPagar)
        // Se uma só tem o valor das outras juntas, foi ela que saiu.
        return [...porValor].flatMap(([centavos, iguais]) =>
          porValor.has(total - centavos) ? [] : { ...arquivo, iguais, resta: total - centavos },
        )
      }),
    ({ resta }) => resta,
  )
  return (linha: LinhaPorExplicar): Recado | null => {
    const achado = porSoma.get(-linha.valorCentavos)?.find(um => doDia(um, linha))
    if (!achado || documentoDoMemo(linha.memo)) return null
    const { oQueE, contas, iguais } = achado
    const [recusada, outra] = iguais as [Despesa, Despesa?]
    if (outra) {
      const qual = `menos uma de ${formatarCentavos(saldoAPagar(outra))}`
      return { texto: `${oQueE}, ${qual}: veja qual o banco recusou, e case a linha com as outras em ${EM_VARIAS}.` }
    }
    return {
      texto: `${oQueE}, menos a de ${recusada.fornecedorNome || recusada.descricao}: ${CASE_A_LINHA}`,
      juntas: idsDe(contas.filter(um => um !== recusada)),
    }
  }
}

/** Quem deve duas contas a um fornecedor paga-as muitas vezes juntas. */
function procuradorDoFornecedor(abertas: readonly Despesa[]) {
  const contaDe = new Map(abertas.map(um => [um.id, um]))
  const conjuntos = conjuntosPorSoma(combinaveis(abertas).filter(({ data }) => data))
  return ({ data, valorCentavos, memo }: LinhaPorExplicar): Recado | null => {
    const distancia = (juntas: readonly TituloParaCombinar[]) =>
      Math.max(...juntas.map(um => distanciaEmDias(um.data, data)))
    const [juntas] = (conjuntos.get(-valorCentavos) ?? [])
      .filter(um => um.length <= MAIS_DE_UM_FORNECEDOR && nomeiaQuemRecebeu(memo, contaDe.get(um[0]!.id)!))
      .filter(um => distancia(um) <= JANELA_DAS_COMBINACOES)
      .sort((a, b) => distancia(a) - distancia(b))
    return juntas ? porPagarJuntas(`contas de ${juntas[0]!.donoNome}`, juntas) : null
  }
}

/** A guia nunca diz quem cobra cada tributo. */
function procuradorDaGuia(abertas: readonly Despesa[]) {
  const procurar = procuradorDeTributos(abertas, um => um, comoTitulo)
  return (linha: LinhaPorExplicar): Recado | null => {
    const juntos = procurar(linha)
    return juntos && porPagarJuntas('tributos', juntos)
  }
}

/**
 * Quem acha as contas por pagar que só juntas têm o valor de uma saída. Se há uma que o tem sozinha, só o arquivo que se mandou ao
 * banco nesses dias explica melhor a linha; do que dela só seria uma parte, também os tributos que a somam.
 */
export function procuradorDeContasJuntas(despesas: readonly Despesa[]) {
  const preparar = () => {
    const abertas = despesas.filter(
      um => !ehDosEventos(um) && !ehProvisaoDaFolha(um) && !pagaSeEmPartes(um) && saldoAPagar(um) > 0,
    )
    const arquivos = deFornecedores(abertas)
    const [doArquivo, daGuia] = [procuradorDeArquivos(arquivos), procuradorDaGuia(abertas)]
    const menosUma = procuradorDeArquivosMenosUma([...arquivos, ...deDiarias(despesas)])
    return {
      parecida: [doArquivo, daGuia],
      exata: [doArquivo],
      nenhuma: [procuradorDeDiarias(despesas), doArquivo, procuradorDoFornecedor(abertas), daGuia, menosUma],
    }
  }
  let procuradores: ReturnType<typeof preparar> | undefined
  return (linha: LinhaPorExplicar, sozinha: keyof ReturnType<typeof preparar>): Recado | null => {
    procuradores ??= preparar()
    for (const procurar of procuradores[sozinha]) {
      const achado = procurar(linha)
      if (achado) return achado
    }
    return null
  }
}
