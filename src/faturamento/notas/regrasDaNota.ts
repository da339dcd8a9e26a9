/*
 * Decides what may be done with the nota of an invoice: issue, cancel or replace it. Every verdict
 * carries pode and a motivo ready for the screen, and nothing here reads or writes data. notaViva
 * picks the nota that stands for the invoice, and issuing depends on there being none. Cancelling
 * and replacing both start from a nota at rest with no substitute, and cancelling then weighs the
 * deadline and the city's ceiling. Being late does not forbid a cancellation, it only changes the
 * path announced.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { faturaCancelada } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { faltaEmitir } from '../fatura/situacaoDaFatura'
import { BASE_MUNICIPAL, type BaseMunicipal, municipioNaBase } from '../fiscal/baseMunicipal'
import type { AmbienteDaNota } from '../fiscal/dadosFiscaisDaEmpresa'
import type { MunicipioFiscal } from '../fiscal/tipos'
import type { Fatura, NotaFiscalServico as Nota } from '../tipos'
import { notaAutorizada, notaConta, ROTULO_DA_SITUACAO } from './situacaoDaNota'

interface Veredito {
  pode: boolean
  motivo: string
}

export interface VereditoDoCancelamento extends Veredito {
  ate: Dia | null
  /** Não proíbe: o pedido vai para a análise fiscal. */
  foraDoPrazo: boolean
}

/**
 * One object shared by the verdicts that return it, so callers must not change it in place.
 */
const PODE: Veredito = { pode: true, motivo: '' }
const naoPode = (motivo: string): Veredito => ({ pode: false, motivo })

/** Recebe as notas de uma fatura só. */
export function notaViva(
  notas: readonly Nota[],
  ambiente?: AmbienteDaNota,
): { viva: Nota | null; substituta: Nota | null; duplicadas: Nota[] } {
  // Without ambiente, test and real notas compete with each other.
  const contam = notas.filter(nota => notaConta(nota) && (!ambiente || nota.ambiente === ambiente))
  // A nota is a substitute only while the one it replaces still counts. If the original no longer
  // counts, the substitute is treated as a primary one.
  const substitutas = contam.filter(({ substitui }) => contam.some(({ id }) => id === substitui))
  // Oldest first. filter has already made a new array, so sorting leaves the caller's list alone,
  // and equal dates keep the order received.
  const primarias = contam
    .filter(nota => !substitutas.includes(nota))
    .sort((a, b) => (a.criadaEm < b.criadaEm ? -1 : Number(a.criadaEm > b.criadaEm)))
  // An authorised substitute becomes the live nota at once, and the one it replaced is left out of
  // the duplicates because it was replaced, not repeated.
  const pronta = substitutas.find(notaAutorizada)
  if (pronta)
    return { viva: pronta, substituta: null, duplicadas: primarias.filter(({ id }) => id !== pronta.substitui) }
  return { viva: primarias[0] ?? null, substituta: substitutas[0] ?? null, duplicadas: primarias.slice(1) }
}

export function podeEmitirNota(
  fatura: Fatura | null | undefined,
  notas: readonly Nota[],
  ambiente: AmbienteDaNota = 'producao',
): Veredito {
  if (!fatura) return naoPode('Fatura não encontrada.')
  if (faltaEmitir(fatura)) return naoPode('Emita a fatura primeiro.')
  if (faturaCancelada(fatura)) return naoPode('Fatura cancelada não gera nota.')
  const { viva } = notaViva(notas, ambiente)
  if (!viva) return PODE
  const deTeste = viva.ambiente === 'homologacao' ? ' de TESTE' : ''
  return naoPode(`Esta fatura já tem nota${deTeste} (${ROTULO_DA_SITUACAO[viva.situacao].toLowerCase()}).`)
}

const substitutaDe = (nota: Nota, notas: readonly Nota[]) =>
  notas.find(outra => outra.substitui === nota.id && notaConta(outra))

/**
 * The states with no request in progress. A refused cancellation is one of them, so the nota can
 * be cancelled again or replaced.
 */
const estaParada = ({ situacao }: Nota) => situacao === 'autorizada' || situacao === 'cancelamento_indeferido'

/**
 * notaAutorizada covers more states than estaParada: a nota in em_analise_fiscal passes the first
 * but not the second, and so gets "já foi pedido".
 */
function porQueNaoCancela(nota: Nota, notas: readonly Nota[]): string | null {
  if (!estaParada(nota))
    return notaAutorizada(nota) ? 'O cancelamento já foi pedido.' : 'Só nota autorizada pode ser cancelada.'
  const substituta = substitutaDe(nota, notas)
  if (!substituta) return null
  return `Esta nota tem uma substituta ${notaAutorizada(substituta) ? 'já autorizada' : 'em andamento'} (DPS nº ${substituta.numeroDps || '?'}). Quando a substituta for autorizada, esta passa a constar como substituída — não é preciso cancelar. Se a fatura caiu, cancele a SUBSTITUTA depois que ela sair.`
}

const PELA_SEFIN =
  'se a Sefin responder que o prazo do município já passou, o sistema pede a análise fiscal da prefeitura sozinho (ela pode negar; substituir costuma ser o caminho).'
const PELO_INTERMEDIARIO =
  'se a prefeitura recusar por prazo, o cancelamento aparece como recusado e o caminho é substituir a nota (cadastrar o prazo do município faz o pedido já ir para análise fiscal).'
const VAI_PARA_ANALISE =
  'o pedido vai para análise fiscal da prefeitura (pode ser negado). Substituir costuma ser o caminho.'

/**
 * Returns only the fields that differ from the caller's defaults. A nota within the deadline can
 * still come back with foraDoPrazo true, because the ceiling leads to the same fiscal analysis.
 */
function dentroDoPrazo(nota: Nota, nome: string | undefined, ate: Dia, hoje: Dia, base: BaseMunicipal) {
  const teto = municipioNaBase(
    nota.municipioPrestacaoIbge || nota.servico.municipioPrestacaoIbge,
    base,
  )?.tetoDoCancelamento
  // The ceiling is that of the year of the request, not of the year of authorisation.
  const ano = Number(hoje.slice(0, 4))
  const quem = nome || 'o município'
  const noPrazo = `Pode cancelar até ${diaBr(ate)}.`
  if (!teto) return { motivo: noPrazo }
  const limite = teto.centavosPorAno[ano]
  const valor = nota.valores.servicoCentavos
  // An unknown ceiling does not hold the cancellation back; the doubt goes into the reason.
  if (typeof limite !== 'number')
    return {
      motivo: `${noPrazo} Atenção: ${quem} só deixa a empresa cancelar nota abaixo de um teto de valor (${teto.norma}), e a Base Fiscal ainda não tem o teto de ${ano} — acima dele o pedido vai para análise fiscal (a confirmar com o contador).`,
    }
  // Strictly below: against a limit of 10.000,00, a nota of 9.999,99 is cancelled directly and one
  // of 10.000,00 goes to analysis.
  if (valor < limite) return { motivo: noPrazo }
  return {
    foraDoPrazo: true,
    motivo: `A nota é de ${formatarCentavos(valor)}, e ${quem} só deixa a empresa cancelar direto nota de valor abaixo de ${formatarCentavos(limite)} (${ano}; ${teto.norma}): ${VAI_PARA_ANALISE}`,
  }
}

/** O prazo corre em dias corridos. */
export function podeCancelarNota(
  nota: Nota,
  municipio: Pick<MunicipioFiscal, 'nome' | 'prazoCancelamentoDias'> | null,
  hoje: Dia,
  notas: readonly Nota[],
  base = BASE_MUNICIPAL,
): VereditoDoCancelamento {
  // The defaults for when no deadline can be counted; the returns below spread them first and
  // override what they know.
  const semData = { pode: true, ate: null, foraDoPrazo: false }
  const impedimento = porQueNaoCancela(nota, notas)
  if (impedimento) return { ...semData, ...naoPode(impedimento) }
  const caminho = nota.provedor === 'focus' ? PELO_INTERMEDIARIO : PELA_SEFIN
  const autorizadaEm = diaNoFuso(nota.autorizadaEm)
  const prazo = municipio?.prazoCancelamentoDias
  if (!autorizadaEm)
    return {
      ...semData,
      motivo: `A data de autorização desta nota não veio legível do provedor, então o prazo de cancelamento não pode ser contado: ${caminho}`,
    }
  // Tests the type and not the truth of the value, so a deadline of 0 days is valid and ends on
  // the day of authorisation.
  if (typeof prazo !== 'number')
    return {
      ...semData,
      motivo: `O prazo de cancelamento de ${municipio?.nome || 'este município'} não está cadastrado: ${caminho}`,
    }
  const ate = somarDias(autorizadaEm, prazo)
  // The last day is included, and ISO days compare correctly as text. Authorised on 2026-11-20
  // with 30 days, ate is 2026-12-20: that day still passes, the 21st does not.
  if (hoje <= ate) return { ...semData, ate, ...dentroDoPrazo(nota, municipio?.nome, ate, hoje, base) }
  return {
    pode: true,
    ate,
    foraDoPrazo: true,
    motivo: `O prazo para cancelar terminou em ${diaBr(ate)}: ${VAI_PARA_ANALISE}`,
  }
}

export function podeSubstituirNota(nota: Nota, notas: readonly Nota[]): Veredito {
  // Comes before estaParada, which would also refuse this state but without telling the user to
  // wait for the answer.
  if (nota.situacao === 'cancelamento_solicitado')
    return naoPode(
      'O cancelamento desta nota está sendo pedido agora — espere a resposta (alguns minutos) antes de substituir.',
    )
  if (!estaParada(nota)) return naoPode('Só nota autorizada pode ser substituída.')
  return substitutaDe(nota, notas) ? naoPode('Já há uma nota substituta em andamento.') : PODE
}
