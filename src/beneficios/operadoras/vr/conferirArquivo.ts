/*
 * Checks a whole VR order before its file is made and returns what blocks it apart from what
 * merely deserves a warning. The header goes to conferirCabecalhoVR, then the credit date and each
 * beneficiary are checked here. Checking goes on after a fault, so the user sees the problems of
 * the whole order at once.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { CORRIJA_NA_FICHA, cpfCompleto, soAsFrases } from '../arquivos/pessoa'
import { cabeEm } from '../arquivos/posicional'
import type { BloqueioDoLeiaute, Conferencia } from '../arquivos/tipos'
import { normalizarCodigo } from '../valores'
import { conferirCabecalhoVR } from './conferirCabecalho'
import { type BeneficiarioDaVR, type EntradaDoArquivoVR, LETRAS_NO_CARTAO } from './entrada'

/**
 * Gives one sentence at most, in order: missing, invalid, repeated. The argument primeiro is
 * whoever already used this CPF, or undefined.
 */
function doCpf(cpf: string, primeiro: string | undefined): string | false {
  if (!soDigitos(cpf)) return `sem CPF — ${CORRIJA_NA_FICHA}.`
  if (!cpfValido(cpfCompleto(cpf))) return `CPF inválido (${cpf}) — ${CORRIJA_NA_FICHA}.`
  return !!primeiro && `CPF repetido (também em ${primeiro}) — a VR recusa beneficiário duplicado.`
}

function doNascimento(nascimento: string, hoje: Dia): string | false {
  if (!nascimento) return `sem data de nascimento — a VR exige; ${CORRIJA_NA_FICHA}.`
  if (!ehDiaIso(nascimento)) return `a data de nascimento "${nascimento}" não é uma data válida — ${CORRIJA_NA_FICHA}.`
  // ISO dates sort as text in calendar order, so a plain comparison is enough once ehDiaIso has
  // passed. Today itself is refused too.
  return nascimento >= hoje && `a data de nascimento é hoje ou no futuro — ${CORRIJA_NA_FICHA}.`
}

/**
 * Each entry is a sentence or false, and soAsFrases later keeps the sentences. The salary band is
 * demanded for VBC alone and needs two digits: "07" passes, while "7" and "10" do not.
 */
function bloqueiosDe(pessoa: BeneficiarioDaVR, produto: string, hoje: Dia) {
  const { nome, centroCusto = '', localEntrega = '', valorCentavos, faixaSalarial = '' } = pessoa
  return [
    !nome && `sem nome completo — ${CORRIJA_NA_FICHA}.`,
    doNascimento(pessoa.nascimento, hoje),
    centroCusto.length > 12 &&
      `o código de centro de custo "${centroCusto}" tem ${centroCusto.length} caracteres e a VR aceita 12 — é um código do portal da VR, não um nome.`,
    localEntrega.length > 30 &&
      `o código do local de entrega "${localEntrega}" tem ${localEntrega.length} caracteres e a VR aceita 30 — encurte em Parâmetros DP → Benefícios → VR → Entrega.`,
    (!Number.isFinite(valorCentavos) || valorCentavos < 0) && 'valor do crédito ilegível ou negativo.',
    !cabeEm(valorCentavos, 11) && 'valor do crédito não cabe nas 11 posições da VR.',
    produto === 'VBC' &&
      !/^0\d$/.test(faixaSalarial) &&
      'o VR Cultura exige a faixa salarial (00 a 09) de cada pessoa, e o sistema ainda não a envia — use outro produto.',
  ]
}

/**
 * A centre code over 12 characters is skipped here because bloqueiosDe already blocks it. The set
 * holds normalised codes, so the person's code must arrive normalised to be found.
 */
const avisosDe = ({ nome, centroCusto = '', nomeCartao = '' }: BeneficiarioDaVR, centros: ReadonlySet<string>) => [
  nome.length > 40 && `o nome tem ${nome.length} letras e o campo da VR tem 40 — vai cortado ("${nome.slice(0, 40)}").`,
  centroCusto &&
    centroCusto.length <= 12 &&
    !centros.has(centroCusto) &&
    `o centro de custo "${centroCusto}" não vem cadastrado neste arquivo — ele tem de estar cadastrado no portal da VR, senão a VR recusa o beneficiário.`,
  nomeCartao.length > LETRAS_NO_CARTAO &&
    `o nome do cartão tem ${nomeCartao.length} letras e o campo tem 24 — vai cortado.`,
]

export function conferirArquivoVR(entrada: EntradaDoArquivoVR, hoje: Dia): Conferencia<BloqueioDoLeiaute> {
  const { dataAgendamento, beneficiarios, produto } = entrada
  const cabecalho = conferirCabecalhoVR(entrada)
  const avisos = cabecalho.avisos.map(({ texto }) => texto)
  // The date format is tested first, since comparing with today means nothing for an invalid date.
  const bloqueios = soAsFrases([
    ehDiaIso(dataAgendamento)
      ? dataAgendamento < hoje &&
        `a data de disponibilização do crédito (${diaBr(dataAgendamento)}) já passou — a VR não aceita agendamento no passado.`
      : 'a data de disponibilização do crédito não é uma data válida.',
    !beneficiarios.length && 'não existe nenhum beneficiário no pedido.',
  ])
  const centros = new Set(entrada.centrosDeCusto.map(({ codigo }) => normalizarCodigo(codigo)))
  // Maps each CPF to the first person seen with it, so a third repeat still points to the first.
  const donos = new Map<string, string>()
  for (const pessoa of beneficiarios) {
    const quem = pessoa.nome || `CPF ${pessoa.cpf || '(vazio)'}`
    const dela = (achados: (string | false)[]) => soAsFrases(achados).map(frase => `${quem}: ${frase}`)
    const cpf = cpfCompleto(pessoa.cpf)
    bloqueios.push(...dela([doCpf(pessoa.cpf, donos.get(cpf)), ...bloqueiosDe(pessoa, produto, hoje)]))
    avisos.push(...dela(avisosDe(pessoa, centros)))
    // Recorded only after the check, otherwise each person would be reported as a repeat of
    // themselves. People without a CPF share a key, but doCpf answers before looking at it.
    if (!donos.has(cpf)) donos.set(cpf, quem)
  }
  // Header blocks keep their tab and field, while those found here carry text alone.
  return { bloqueios: [...cabecalho.bloqueios, ...bloqueios.map(texto => ({ texto }))], avisos }
}
