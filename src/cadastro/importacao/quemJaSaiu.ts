import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { palavras, paraComparar } from '@/data/texto/basico'
import { estaDesligada } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { diaDaCelula, numerosDoCpf } from './camposDaPlanilha'
import type { ColunaDaPlanilha, PlanilhaDePessoas } from './lerPlanilha'

const DIZ_O_DIA_DA_SAIDA = /\b(?:demi[st]|deslig|resc)|^(?:(?:data|dt) )?(?:d[ae] )?saida$/
const DIZ_A_SITUACAO = /\b(?:situacao|sit|status)\b/
/** Na "Situação militar", "Dispensado" é quem não serviu; e o aviso e o exame vêm antes do último dia. */
const FALA_DE_OUTRA_COISA =
  /\b(?:militar|reserv|aviso|exame|aso|demissional|ferias|cpf|pis|cracha|acesso|usuario|conta)/

const SAIU = /^(?:demi[st]|deslig|resci|inativ|dispensad|falec)/
const AINDA_TRABALHA = /^(?:ativ|trabalh|aviso|ferias|afast|licenc)/

/** "7 - Demitido" saiu; "Aviso de demissão" ainda trabalha: vale a primeira palavra que diz uma das duas coisas. */
const dizQueSaiu = (situacao: string): boolean =>
  SAIU.test(palavras(situacao).find(palavra => SAIU.test(palavra) || AINDA_TRABALHA.test(palavra)) ?? '')

/** Há programas que escrevem 30/12/1899 ou 01/01/1900 no lugar do dia que não há. */
const ANTES_DE_QUALQUER_SAIDA: Dia = '1901-01-01'

function lerSaida(colunas: readonly ColunaDaPlanilha[]): (celulas: readonly string[]) => string {
  const queDizem = (titulo: RegExp) =>
    colunas.filter(({ cabecalho }) => {
      const dito = paraComparar(cabecalho)
      return titulo.test(dito) && !FALA_DE_OUTRA_COISA.test(dito)
    })
  const comODia = queDizem(DIZ_O_DIA_DA_SAIDA)
  const comASituacao = queDizem(DIZ_A_SITUACAO)
  const daAdmissao = colunas.find(({ campo }) => campo === 'admissao')
  const diaDeHoje = hoje()
  return celulas => {
    const celula = ({ indice }: ColunaDaPlanilha) => celulas[indice] ?? ''
    // Uma saída anterior à admissão é de outro contrato.
    const desde = (daAdmissao && diaDaCelula(celula(daAdmissao))) || ANTES_DE_QUALQUER_SAIDA
    const saida = comODia.map(coluna => diaDaCelula(celula(coluna))).find(dia => dia >= desde)
    if (saida) return saida < diaDeHoje ? `já saiu, em ${diaBr(saida)}` : ''
    const situacao = comASituacao.map(celula).find(dizQueSaiu)
    return situacao ? `já saiu: a planilha diz “${situacao}”` : ''
  }
}

/**
 * Diz por que uma linha é de quem já não trabalha aqui; vazio, das outras. A lista de um programa de folha traz todos os
 * que por lá passaram, e quem foi readmitido tem uma linha por contrato. De quem também aqui saiu, e não voltou, a linha
 * ainda serve para o que é da pessoa.
 */
export function lerQuemJaSaiu(
  { colunas, linhas }: Pick<PlanilhaDePessoas, 'colunas' | 'linhas'>,
  porCpf: ReadonlyMap<string, Funcionario>,
): (celulas: readonly string[]) => string {
  const saidaDe = lerSaida(colunas)
  const doCpf = colunas.find(({ campo }) => campo === 'cpf')
  const cpfDe = (celulas: readonly string[]) => numerosDoCpf(doCpf && celulas[doCpf.indice])
  const comContrato = new Set(linhas.filter(celulas => !saidaDe(celulas)).map(cpfDe))
  return celulas => {
    const saida = saidaDe(celulas)
    const cpf = saida && cpfDe(celulas)
    const ficha = cpf && porCpf.get(cpf)
    return ficha && estaDesligada(ficha) && !comContrato.has(cpf) ? '' : saida
  }
}
