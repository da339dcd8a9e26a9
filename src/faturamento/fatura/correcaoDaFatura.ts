/*
 * Compares an invoice with what the correction form sends and says whether the change may be made.
 * camposAlterados finds the fields that really differ, and recusaDaCorrecao takes that list and
 * answers the reason for refusing, or null. The other functions describe a changed value in words
 * and tell whether it touches the month's figures.
 */
import { diaBr, mesBr } from '@/data/calendario/textos'
import { faturaCancelada, faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { recusaPelaCompensacao } from '../creditos/creditosDeRetencao'
import type { Fatura } from '../tipos'
import { recebimentosDaFatura } from './dinheiroDaFatura'

/**
 * The order of the keys is the order in which changed fields are listed. CampoDaFatura derives
 * from them, so a key added here is also compared.
 */
export const ROTULOS_DOS_CAMPOS = {
  clienteId: 'Cliente',
  descricao: 'Descrição',
  valorCentavos: 'Valor',
  dataVencimento: 'Vencimento',
  competencia: 'Competência',
  empresaId: 'Empresa',
  categoriaId: 'Categoria',
  postoId: 'Posto',
  centroCustoId: 'Centro de custo',
  observacao: 'Observação',
  deducoesInss: 'Deduções do INSS',
} as const

export type CampoDaFatura = keyof typeof ROTULOS_DOS_CAMPOS

/** O que o formulário manda: ausente não muda, e vazio limpa. */
export type CamposDaFatura = { [Campo in CampoDaFatura]?: Fatura[Campo] | null }

/**
 * A null sent for a filled field is a change; for one already empty it is not, as both become
 * empty text.
 */
export const camposAlterados = (fatura: Fatura, campos: CamposDaFatura): CampoDaFatura[] =>
  (Object.keys(ROTULOS_DOS_CAMPOS) as CampoDaFatura[]).filter(
    campo => campos[campo] !== undefined && emTexto(campos[campo]) !== emTexto(fatura[campo]),
  )

/**
 * Entries are sorted so that key order does not count: {b: 1, a: 2} and {a: 2, b: 1} give the same
 * text. Zero, null and missing all become empty, and outer spaces are ignored.
 */
const emTexto = (valor: unknown): string =>
  valor && typeof valor === 'object' ? JSON.stringify(Object.entries(valor).sort()) : String(valor || '').trim()

/** Da observação e das deduções só se diz que mudaram. */
export function textoDoCampoAlterado(campo: CampoDaFatura, valor: unknown, nome?: string): string {
  // A cleared value also gives empty text.
  if (!valor || campo === 'observacao' || campo === 'deducoesInss') return ''
  if (campo === 'valorCentavos') return formatarCentavos(Number(valor))
  // A date that diaBr cannot write is shown as it came.
  if (campo === 'dataVencimento') return diaBr(valor) || String(valor)
  // `nome` is for fields that hold an id, such as the client; without it the raw id appears.
  return (campo === 'competencia' ? mesBr(valor) : nome) || String(valor)
}

const DO_DINHEIRO: readonly CampoDaFatura[] = ['valorCentavos', 'deducoesInss']
const DAS_PARTES: readonly CampoDaFatura[] = ['clienteId', 'empresaId']

/**
 * Numa que já saiu, o texto não entra em número nenhum do mês, e o prazo só muda o que o cliente retém, como a baixa: corrigem-se
 * também depois de ele fechar.
 */
export const mexeNoMesDaFatura = (fatura: Fatura, campo: CampoDaFatura): boolean =>
  faturaPrevista(fatura) ||
  !(campo === 'descricao' || campo === 'observacao' || (campo === 'dataVencimento' && fatura.dataEmissao))

/**
 * The first rule that applies gives the answer, so the order decides which reason is read. A
 * cancelled invoice is refused whatever the fields.
 */
export function recusaDaCorrecao(fatura: Fatura, alterados: readonly CampoDaFatura[]): string | null {
  const muda = (...campos: CampoDaFatura[]) => campos.some(campo => alterados.includes(campo))
  if (faturaCancelada(fatura)) return 'Esta fatura está cancelada — não se corrige mais.'
  // A partial receipt is enough to lock these fields, even if the invoice is not yet paid in full.
  if ((faturaPaga(fatura) || recebimentosDaFatura(fatura).length) && muda(...DO_DINHEIRO, 'clienteId'))
    return 'Esta fatura já tem baixa — desfaça-a antes de mudar o valor ou o cliente.'
  if (fatura.agrupamento && muda(...DO_DINHEIRO, ...DAS_PARTES, 'dataVencimento'))
    return `Esta fatura está na cobrança agrupada ${fatura.agrupamento.numero} — desfaça a cobrança (Faturamento → Cobranças agrupadas) antes de mudar valor, vencimento, cliente ou empresa.`
  if (fatura.medicaoId && muda('valorCentavos', 'competencia'))
    return 'O valor e a competência desta fatura são os da medição fechada — para abater, lance uma nota de crédito.'
  if (fatura.contratoId && muda('clienteId')) return 'Esta fatura é de um contrato — o cliente é o dele.'
  // Without a number or without a company this rule does not hold, and the company can be filled
  // in.
  if (fatura.numero && fatura.empresaId && muda('empresaId'))
    return 'O número desta fatura é da sequência da empresa que a emitiu — cancele-a e emita outra pela empresa certa.'
  // The compensation matters only when the value or the INSS deductions change.
  return muda(...DO_DINHEIRO) ? recusaPelaCompensacao(fatura) : null
}
