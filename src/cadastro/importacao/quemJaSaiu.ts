import { type Dia, somarMeses, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { palavras, paraComparar } from '@/data/texto/basico'
import { dataDaSaida, estaDesligada } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { adivinharCampo } from './adivinharCampo'
import { diaDaCelula, numerosDoCpf } from './camposDaPlanilha'
import type { ColunaDaPlanilha } from './lerPlanilha'

type Coluna = Pick<ColunaDaPlanilha, 'indice' | 'cabecalho' | 'campo'>
type Linhas = readonly (readonly string[])[]

const DIZ_O_DIA_DA_SAIDA = /\b(?:demi[st]|deslig|resc)|^(?:(?:data|dt) )?(?:d[ae] )?(?:saida|dispensa)$/
const DIZ_A_SITUACAO = /\b(?:situacao|sit|status)\b/
/** Na "Situação militar", "Dispensado" é quem não serviu; e o aviso e o exame vêm antes do último dia. */
const FALA_DE_OUTRA_COISA =
  /\b(?:militar|reserv|aviso|exame|aso|demissional|ferias|cpf|pis|cracha|acesso|usuario|conta)/

/** De um plano ou de um vale, outra coluna também diz "Inativo": a que só se chama "Situação" fala da pessoa. */
const SO_A_SITUACAO = /^(?:situacao|sit|status)$/

/** "Ativo: Não" e "Demitido: Sim" só dizem que alguém saiu com o título. */
const PERGUNTA_SE_SAIU = /^(?:ativ|inativ|demitid|desligad)[oa]$/
const RESPONDE_QUE_SAIU = /^ativ[oa] (?:n|nao|false)$|^(?:inativ|demitid|desligad)[oa] (?:s|sim|x|true)$/

const SAIU = /^(?:demi[st]|deslig|resci|inativ|dispensad|falec|obito)/
const AINDA_TRABALHA = /^(?:ativ|trabalh|aviso|ferias|afast|licenc)/

/** Tanto pode ser de quem saiu como de quem mudou de posto, ou de contrato. */
const TALVEZ_SAIU = /^(?:transferid|cedid|encerr|finaliz|baixad|cessad|cancelad|extint)/

/** "7 - Demitido" saiu; "Aviso de demissão" ainda trabalha: vale a primeira palavra que diz uma das duas coisas. */
const dizem =
  (oQue: RegExp) =>
  (situacao: string): boolean =>
    oQue.test(palavras(situacao).find(palavra => oQue.test(palavra) || AINDA_TRABALHA.test(palavra)) ?? '')

/** Há programas que escrevem 30/12/1899, 01/01/1900 ou 31/12/9999 no lugar do dia que não há. */
const ANTES_DE_QUALQUER_SAIDA: Dia = '1901-01-01'
/** O contrato com fim marcado dura dois anos, e nenhum aviso é mais comprido. */
const MESES_ATE_A_SAIDA = 24

/** Até quando a pessoa pode ter ficado: "05/2023" diz só o mês, e em "05/23/2023" ele vem antes do dia. */
function ultimoDiaDito(celula: string): Dia {
  const inteiro = diaDaCelula(celula)
  if (inteiro) return inteiro
  const [mes, dia, ano] = celula.split(/[/.-]/)
  if (ano) return diaDaCelula(`${dia}/${mes}/${ano}`)
  const primeiro = diaDaCelula(`1/${celula}`) || diaDaCelula(`${celula}-01`)
  return primeiro && ultimoDiaDoMes(primeiro.slice(0, 7))
}

interface SaidaNaPlanilha {
  /** Porque a linha é de quem já não trabalha aqui. */
  jaSaiu?: string
  /** O dia que ainda não passou. */
  saiEm?: string
  /** A situação de que não se sabe se a pessoa saiu. */
  talvez?: string
}

function lerSaida(colunas: readonly Coluna[]): (celulas: readonly string[]) => SaidaNaPlanilha {
  const queDizem = (titulo: RegExp) =>
    colunas.filter(({ cabecalho }) => {
      const dito = paraComparar(cabecalho)
      return titulo.test(dito) && !FALA_DE_OUTRA_COISA.test(dito)
    })
  const comODia = queDizem(DIZ_O_DIA_DA_SAIDA)
  const situacoes = queDizem(DIZ_A_SITUACAO)
  const daPessoa = situacoes.filter(({ cabecalho }) => SO_A_SITUACAO.test(paraComparar(cabecalho)))
  const comASituacao = daPessoa.length ? daPessoa : situacoes
  const perguntas = queDizem(PERGUNTA_SE_SAIU)
  const daAdmissao = colunas.find(({ campo }) => campo === 'admissao')
  const diaDeHoje = hoje()
  const ate = somarMeses(diaDeHoje, MESES_ATE_A_SAIDA)
  return celulas => {
    const celula = ({ indice }: Coluna) => celulas[indice] ?? ''
    // Uma saída anterior à admissão é de outro contrato.
    const desde = (daAdmissao && diaDaCelula(celula(daAdmissao))) || ANTES_DE_QUALQUER_SAIDA
    const saida = comODia.map(celula).find(dita => ultimoDiaDito(dita) >= desde && ultimoDiaDito(dita) <= ate)
    if (saida) {
      const dia = diaBr(diaDaCelula(saida)) || saida
      return ultimoDiaDito(saida) < diaDeHoje ? { jaSaiu: `já saiu, em ${dia}` } : { saiEm: dia }
    }
    const situacoesDela = comASituacao.map(celula)
    const situacao =
      situacoesDela.find(dizem(SAIU)) ??
      perguntas
        .map(coluna => `${coluna.cabecalho}: ${celula(coluna)}`)
        .find(dita => RESPONDE_QUE_SAIU.test(paraComparar(dita)))
    return situacao
      ? { jaSaiu: `já saiu: a planilha diz “${situacao}”` }
      : { talvez: situacoesDela.find(dizem(TALVEZ_SAIU)) }
  }
}

/**
 * Diz por que uma linha é de quem já não trabalha aqui; vazio, das outras. A lista de um programa de folha traz todos os
 * que por lá passaram, e quem foi readmitido tem uma linha por contrato. De quem também aqui saiu, e não voltou, a linha
 * ainda serve para o que é da pessoa.
 */
export function lerQuemJaSaiu(
  { colunas, linhas }: { colunas: readonly Coluna[]; linhas: Linhas },
  porCpf: ReadonlyMap<string, Funcionario>,
): (celulas: readonly string[]) => string {
  const saidaDe = lerSaida(colunas)
  const doCpf = colunas.find(({ campo }) => campo === 'cpf')
  const cpfDe = (celulas: readonly string[]) => numerosDoCpf(doCpf && celulas[doCpf.indice])
  const comContrato = new Set(linhas.filter(celulas => !saidaDe(celulas).jaSaiu).map(cpfDe))
  return celulas => {
    const { jaSaiu: saida = '' } = saidaDe(celulas)
    const cpf = saida && cpfDe(celulas)
    const ficha = cpf && porCpf.get(cpf)
    return ficha && estaDesligada(ficha) && !comContrato.has(cpf) ? '' : saida
  }
}

/** O mesmo, numa lista de quem ainda não tem ficha nenhuma. */
export function lerQuemSaiuDaLista(
  cabecalhos: readonly string[],
  linhas: Linhas,
): (celulas: readonly string[]) => string {
  const colunas = cabecalhos.map((cabecalho, indice) => ({
    indice,
    cabecalho,
    campo: adivinharCampo(cabecalho, []).campo,
  }))
  return lerQuemJaSaiu({ colunas, linhas }, new Map())
}

/**
 * O que conferir de quem entra e, pela planilha, está de saída ou talvez já tenha saído: os prazos do acerto correm, e sem o dia na
 * ficha ninguém os vê. Vazio, das outras linhas, e de quem a ficha já diz quando sai.
 */
export function lerQuemEstaDeSaida(
  colunas: readonly ColunaDaPlanilha[],
): (celulas: readonly string[], ficha?: Funcionario) => string {
  const saidaDe = lerSaida(colunas)
  return (celulas, ficha) => {
    if (ficha && (dataDaSaida(ficha) || estaDesligada(ficha))) return ''
    const { saiEm, talvez } = saidaDe(celulas)
    if (saiEm) return `sai em ${saiEm}: preencha o “Último dia trabalhado” em “Saída”, na ficha`
    return talvez ? `a planilha diz “${talvez}”: confira se ainda trabalha aqui` : ''
  }
}
