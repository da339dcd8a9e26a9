/*
 * Turns the comparison between payroll and government figures into text for the screen: one line
 * per difference, a summary sentence, and labelled totalizer values. Differences within tolerance
 * are left out of the lines but still counted in the summary. Amounts are handled in cents and
 * formatted only at the end, and a missing comparison gives empty lists or a neutral sentence
 * instead of an error.
 */
import {
  type ConferenciaComOGoverno,
  type DiferencaComOGoverno,
  ROTULOS_DOS_ITENS,
} from '@/cadastro/esocial/competencia'
import { formatarCentavos } from '@/data/texto/dinheiro'

type Conferencia = ConferenciaComOGoverno | null | undefined

/**
 * Joins the per-person and company differences, in that order; a part that is missing adds
 * nothing.
 */
export const diferencasForaDaTolerancia = (conferencia: Conferencia): DiferencaComOGoverno[] =>
  [conferencia?.trabalhador, conferencia?.empresa]
    .flatMap(parte => parte?.diferencas ?? [])
    .filter(({ dentroDaTolerancia }) => !dentroDaTolerancia)

function textoDaDiferenca({ item, nome, causaProvavel, ...valores }: DiferencaComOGoverno): string {
  // Without a totalizer there are no two amounts to set side by side, so only the cause is told.
  if (item === 'sem_totalizador')
    return `${nome || '—'}: ${causaProvavel || 'o governo ainda não devolveu o totalizador desta pessoa.'}`
  const [folha, governo, diferenca] = [valores.folhaCentavos, valores.governoCentavos, valores.diferencaCentavos].map(
    formatarCentavos,
  )
  // An item without a label shows its raw code, and an empty name is dropped along with its
  // separator.
  const oQue = [nome, ROTULOS_DOS_ITENS[item] || item || '—'].filter(Boolean).join(' · ')
  return `${oQue}: folha ${folha} × governo ${governo} (diferença ${diferenca})${causaProvavel ? ` — ${causaProvavel}` : ''}`
}

/**
 * The position in the list keeps ids distinct when the same person and item appear twice. Company
 * differences have no funcionarioId, so they get no link.
 */
export const linhasDasDiferencas = (conferencia: Conferencia) =>
  diferencasForaDaTolerancia(conferencia).map((diferenca, lugar) => ({
    id: `${diferenca.funcionarioId ?? 'empresa'}-${diferenca.item}-${lugar}`,
    tom: 'rejeitado' as const,
    atalho: diferenca.funcionarioId ? { tela: 'funcionarios', id: diferenca.funcionarioId } : null,
    texto: textoDaDiferenca(diferenca),
  }))

/**
 * With 8 checked and 2 differences, one of them within tolerance, it says 8 of 10 matched, 1
 * within rounding, 1 diverges.
 */
export function resumoDaConferencia(conferencia: Conferencia, escopo: 'pessoa' | 'empresa'): string {
  const { diferencas = [], conferidos = 0 } = conferencia?.[escopo === 'pessoa' ? 'trabalhador' : 'empresa'] ?? {}
  // `conferidos` holds only the matches, so the differences are added to reach the total.
  const total = conferidos + diferencas.length
  if (!total) return 'Nenhum item conferido ainda.'
  const arredondados = diferencas.filter(({ dentroDaTolerancia }) => dentroDaTolerancia).length
  const divergem = diferencas.length - arredondados
  const tolerancia =
    escopo === 'pessoa'
      ? `${formatarCentavos(conferencia?.toleranciaPorPessoaCentavos ?? 0)} por pessoa`
      : `até ${formatarCentavos(conferencia?.toleranciaConsolidadoCentavos ?? 0)} no total (1 centavo por trabalhador)`
  // Zero counts are falsy and disappear in the filter; the first part is text and stays even as "0
  // de 3".
  const partes = [
    `${conferidos} de ${total} ${total === 1 ? 'item bateu' : 'itens bateram'}`,
    arredondados && `${arredondados} dentro da tolerância de arredondamento (${tolerancia})`,
    divergem && `${divergem} diverge${divergem === 1 ? '' : 'm'}`,
  ]
  return `${partes.filter(Boolean).join(' · ')}.`
}

/**
 * Plain counts, kept apart from the amounts below so that they aren't formatted as money.
 */
const CONTAGENS: Readonly<Record<string, string>> = { trabalhadores: 'Trabalhadores' }

const EM_DINHEIRO: Readonly<Record<string, string>> = {
  baseCp: 'Base do INSS',
  inssCalculado: 'INSS calculado pelo governo',
  inssDescontado: 'INSS descontado',
  salarioFamilia: 'Salário-família',
  salarioMaternidade: 'Salário-maternidade',
  irrf: 'IRRF',
  baseFgts: 'Base do FGTS',
  fgts: 'FGTS',
  totalCr: 'Previdência (todos os códigos de receita)',
}

function valorDoTotalizador(chave: string, valor: number) {
  // A six-digit revenue code is split 4-2, so cr_123456 reads 1234-56; other lengths stay as they
  // came.
  const receita = /^cr_(\d+)$/.exec(chave)?.[1]?.replace(/^(\d{4})(\d{2})$/, '$1-$2')
  const emDinheiro = receita ? `Código de receita ${receita}` : EM_DINHEIRO[chave]
  // An unknown key is still shown, flagged as not recognised and as a bare number, since its unit
  // can't be told.
  return {
    chave,
    rotulo: emDinheiro ?? CONTAGENS[chave] ?? `${chave} (não reconhecido)`,
    texto: emDinheiro ? formatarCentavos(valor) : String(valor),
    parcela: !!receita,
  }
}

/**
 * Number.isFinite doesn't convert, so null and numeric strings such as "12" are skipped. Rounding
 * keeps the formatter on whole cents.
 */
export const valoresDoTotalizador = (totalizador: { valores?: Record<string, unknown> } | null | undefined) =>
  Object.entries(totalizador?.valores ?? {}).flatMap(([chave, valor]) =>
    Number.isFinite(valor) ? valorDoTotalizador(chave, Math.round(valor as number)) : [],
  )
