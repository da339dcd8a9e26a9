/*
 * Writes the Portuguese sentences of the impact preview: how many records change, a few examples,
 * the values that arrive later, the summary of the baseline and what was altered since the import.
 * Two ways of writing a value live side by side: examples get a very short form, where an object
 * is just "tabela", while the changes since the import use a translation name to choose between
 * percent, money, code label and plain text.
 */
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { inventarioDaCentral } from '@/data/contador/mapeamentos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comVirgula } from '@/data/texto/numeros'
import { REGIMES_DA_NOTA } from '@/faturamento/fiscal/padrao'
import { nomesDosCodigos } from '../valores/textosDoValor'
import {
  CAMPO_APAGADO,
  type ImpactoNoAlcance,
  type MudancaDesdeAImportacao,
  type PreviaDeImpacto,
  type ResumoDaLinhaDeBase,
} from '../valores/tipos'

const ALCANCES: Record<string, [singular: string, plural: string] | undefined> = {
  empresas: ['empresa', 'empresas'],
  config_dp: ['configuração do DP', 'configurações do DP'],
  config_servicos_fiscais: ['configuração fiscal', 'configurações fiscais'],
  contratos: ['contrato ativo', 'contratos ativos'],
  propostas: ['proposta em rascunho', 'propostas em rascunho'],
  planilhas_custo: ['planilha em rascunho', 'planilhas em rascunho'],
}

/**
 * A reach that is not in ALCANCES appears under its own key, the same in singular and plural.
 * Parts that come out false are dropped before joining.
 */
export const linhaDoAlcance = (alcance: string, { mudam, naoMudam, pendencias, amostra }: ImpactoNoAlcance): string =>
  [
    `${quantidadeComNome(mudam, ...(ALCANCES[alcance] ?? ([alcance, alcance] as const)))} mudam`,
    naoMudam > 0 && `${naoMudam} não mudam (fora do "em aberto" — guardam o retrato de quando saíram)`,
    pendencias > 0 && `${pendencias} pendências`,
    amostra && 'contagem por amostra',
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * The marker of a deleted field reads like null, so a removal shows as a change to "(vazio)".
 */
function valorDoExemplo(valor: unknown): string {
  if (valor === CAMPO_APAGADO || valor === null || valor === undefined) return '(vazio)'
  if (typeof valor === 'boolean') return valor ? 'Sim' : 'Não'
  return typeof valor === 'object' ? 'tabela' : String(valor)
}

/**
 * At most two examples, with three changes each, keep the preview short.
 */
export const linhasDosExemplos = ({ exemplos }: ImpactoNoAlcance): string[] =>
  exemplos.slice(0, 2).map(({ docId, mudancas }) => {
    const trocas = mudancas.map(um => `${um.campo} ${valorDoExemplo(um.antes)} → ${valorDoExemplo(um.depois)}`)
    return `${docId}: ${trocas.slice(0, 3).join('; ')}`
  })

export function linhaDasFuturas({ futuras }: PreviaDeImpacto, rotulo: (chave: string) => string): string | null {
  // Only the ten characters of the day are passed on, so a time of day in chegaEm cannot move the
  // date.
  const chegadas = futuras.map(
    ({ chave, chegaEm }) => `${rotulo(chave)} chega em ${diaBr(chegaEm.slice(0, 10)) || '—'}`,
  )
  return chegadas.length ? `Vigência futura: ${chegadas.join('; ')} (pela virada do dia).` : null
}

export function resumoDaLinhaDeBase(resumo: Partial<ResumoDaLinhaDeBase>): string {
  // Anything but a positive safe integer counts as 0, including -1, 1.5 and NaN.
  const n = (contagem = 0) => (Number.isSafeInteger(contagem) && contagem > 0 ? contagem : 0)
  return [
    quantidadeComNome(n(resumo.herdados), 'valor herdado', 'valores herdados'),
    quantidadeComNome(n(resumo.escolhas), 'informação a escolher', 'informações a escolher'),
    quantidadeComNome(n(resumo.excecoes), 'exceção de contrato', 'exceções de contrato'),
    quantidadeComNome(n(resumo.valeALei) + n(resumo.ilegiveis), 'aviso', 'avisos'),
  ].join(', ')
}

function numeroNaPrevia(numero: number, traducao: string): string {
  const escrito = comVirgula(numero)
  // The number is already in percentage points here: 4.65 becomes "4,65%". NaN and infinities get
  // no sign.
  if (Number.isFinite(numero) && ['percentual', 'fracao_em_pct'].includes(traducao)) return `${escrito}%`
  const ehDinheiro = traducao === 'centavos' || traducao.startsWith('salario_familia')
  // Only whole cents become money, so -150 gives "-R$ 1,50" and a fraction is shown as a plain
  // number.
  return ehDinheiro && Number.isSafeInteger(numero) ? formatarCentavos(numero) : escrito
}

function textoNaPrevia(texto: string, traducao: string): string {
  // A code without a label is shown as it is stored, so an unknown one stays visible.
  if (traducao === 'regime_da_proposta') return nomesDosCodigos[texto] ?? texto
  if (traducao === 'regime_da_nota') return REGIMES_DA_NOTA.find(({ id }) => id === texto)?.rotulo ?? texto
  // A text of 60 characters stays whole; one of 61 keeps 57 and gains the ellipsis.
  return texto.length > 60 ? `${texto.slice(0, 57)}…` : texto
}

export function valorEmTextoNaPrevia(valor: unknown, traducao: string): string {
  if (valor === null || valor === undefined) return '(vazio)'
  if (typeof valor === 'number') return numeroNaPrevia(valor, traducao)
  if (typeof valor === 'string') return textoNaPrevia(valor, traducao)
  if (typeof valor === 'boolean') return valor ? 'sim' : 'não'
  // JSON.stringify throws on a BigInt or a circular object, and the slice throws when it returns
  // undefined, as for a function. One unreadable value must not bring down the whole preview.
  try {
    return `(bloco) ${JSON.stringify(valor).slice(0, 180)}`
  } catch {
    return '(bloco ilegível)'
  }
}

export function textoDaMudancaDesdeAImportacao(mudanca: MudancaDesdeAImportacao): string {
  const { rotulo, colecao, docId, campo, quem, quando, traducao } = mudanca
  // Documents in config are told apart by id, as in config/dp.retencoes.pccPct. Elsewhere the
  // document id is left out, because the field has the same name in each document.
  const noInventario = colecao === 'config' ? `config/${docId}.${campo}` : `${colecao}.${campo}`
  const doCampo = inventarioDaCentral.find(({ id }) => id === noInventario)?.rotulo ?? campo
  // A text that opens with a bracket passes as it stands, so a ready "(vazio)" is not processed
  // again.
  const [antes, agora] = [mudanca.naImportacao, mudanca.agora].map(valor =>
    typeof valor === 'string' && valor.startsWith('(') ? valor : valorEmTextoNaPrevia(valor, traducao || 'campo'),
  )
  // Author and date are each optional; when both are absent, the whole closing bracket disappears.
  const autoria = (quem ? ` por ${quem}` : '') + (quando ? ` em ${diaBr(quando)}` : '')
  return `${rotulo} — ${doCampo}: ${antes} → ${agora}${autoria && ` (mudado${autoria}, segundo o registro de alterações do sistema)`}`
}
