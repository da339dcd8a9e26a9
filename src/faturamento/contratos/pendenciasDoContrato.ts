/*
 * Turns the facts already gathered about one contract into the list of points someone still has to
 * settle, each with a severity and the action that leads to the fix. Nothing is fetched here: the
 * caller passes everything in, and a fact marked as not yet read yields no row instead of a false
 * alarm. Each check gives a short tuple or false; pendenciasDoContrato joins its own checks with
 * those of doContratoVivo, drops the false ones, names the fields and sorts by severity.
 */
import { type Dia, diasEntre, mesAnterior } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { foiFaturada } from '../fatura/situacaoDaFatura'
import { faturasVivasDoContratoNoMes } from '../fechamento/travaFaturamento'
import { problemasDaRegraDeRetencao } from '../retencoes/regra'
import type { Contrato, Fatura } from '../tipos'
import { deveOMes, type SituacaoDoContrato } from './contratoSituacao'
import type { EfetivoDoContrato } from './efetivoDoContrato'
import type { SugestaoDeReajuste } from './reajusteContrato'

/**
 * The keys double as the type of an action, so `as const` matters: without it the compiler would
 * lose the literal texts. The label is copied into each pending item.
 */
export const ACOES_DA_PENDENCIA = {
  editar: { grupo: 'Cadastro', rotulo: 'Editar o contrato' },
  reajuste: { grupo: 'Financeiro', rotulo: 'Ver o reajuste' },
  faturas: { grupo: 'Financeiro', rotulo: 'Ver as faturas' },
  faturar: { grupo: 'Financeiro', rotulo: 'Ver os meses' },
  documentos: { grupo: 'Documentos', rotulo: 'Anexar' },
  operacao: { grupo: 'Operação', rotulo: 'Ver a equipe' },
  encerramento: { grupo: 'Vigência', rotulo: 'Ver a vigência' },
} as const

export type AcaoDaPendencia = keyof typeof ACOES_DA_PENDENCIA

export interface PendenciaDoContrato {
  chave: string
  acao: AcaoDaPendencia
  gravidade: 'impede' | 'atencao' | 'info'
  titulo: string
  detalhe?: string
  rotuloDaAcao: string
}

export interface FatosDoContrato {
  contrato: Contrato
  leitura: SituacaoDoContrato
  reajuste?: SugestaoDeReajuste
  efetivo: EfetivoDoContrato
  vencidoCentavos: number
  /** Nulo enquanto não se sabe: nada se conclui do que não foi lido. */
  faturas: readonly Fatura[] | null
  /**
   * Only an explicit false reports the missing signed copy; null stays silent.
   */
  temViaAssinada: boolean | null
  /**
   * While false, open vacancies are not reported, since a team not yet read would look empty.
   */
  equipeLida: boolean
  /** O mês passado cobrou-o a empresa noutro sistema, ou era de quem esta pessoa não vê. */
  cobradoPorOutros?: boolean
  hoje: Dia
}

export const DIAS_DE_AVISO_DO_FIM = 60

/**
 * Tuple order is chave, acao, gravidade, titulo, detalhe, and the final map unpacks it by
 * position. Conditions must yield a real false, hence the `!!` in the rows: the filter compares
 * with false and would let undefined through.
 */
type Linha =
  false | [chave: string, AcaoDaPendencia, PendenciaDoContrato['gravidade'], titulo: string, detalhe?: string]

export function terminaEmBreve(
  { contrato, leitura }: Pick<FatosDoContrato, 'contrato' | 'leitura'>,
  hoje: Dia,
): boolean {
  // An empty end date goes in as null, and a null count means no warning.
  const dias = diasEntre(hoje, contrato.vigenciaFim || null)
  // The limit is inclusive: from 2026-11-01 to 2026-12-31 is 60 days and warns, a day earlier is
  // 61 and does not. There is no lower bound, so only the 'ativo' reading limits ends already
  // past.
  return leitura.situacao === 'ativo' && dias !== null && dias <= DIAS_DE_AVISO_DO_FIM
}

function mesSemFatura({ contrato, faturas, cobradoPorOutros, hoje }: FatosDoContrato): Linha {
  // Looks at the month before today, not the current one: on 2026-01-15 it checks 2025-12.
  const mes = mesAnterior(hoje.slice(0, 7))
  if (!faturas || cobradoPorOutros || !deveOMes(contrato, mes)) return false
  const vivas = faturasVivasDoContratoNoMes(faturas, contrato.id, mes)
  // Must come before the next test, because `some` on an empty list is also false and would report
  // an unissued invoice where there is none.
  if (!vivas.length) return ['faturar', 'faturar', 'atencao', `${mesBr(mes)} ainda sem fatura`]
  // One issued invoice is enough to settle the month, even if others are still pending.
  return !vivas.some(foiFaturada) && ['emitir', 'faturas', 'atencao', `A fatura de ${mesBr(mes)} ainda não foi emitida`]
}

function doContratoVivo(fatos: FatosDoContrato): Linha[] {
  const { contrato, reajuste, efetivo } = fatos
  // Negative when more people are placed than contracted, which is why the row asks for more than
  // zero: 5 contracted and 3 placed give 2 vacancies, 3 and 5 give none.
  const faltam = efetivo.contratado - efetivo.lotado
  // On the anniversary itself the count is 0, so it is still upcoming and not late.
  const atrasado = !!reajuste && reajuste.diasParaAniversario < 0
  // Only the first problem is shown; the next one surfaces once that is corrected.
  const [ilegivel] = problemasDaRegraDeRetencao(contrato)
  return [
    terminaEmBreve(fatos, fatos.hoje) && [
      'vigencia',
      'encerramento',
      'atencao',
      `A vigência termina em ${diaBr(contrato.vigenciaFim)}`,
      'Prorrogue com um aditivo, ou notifique o encerramento.',
    ],
    !!reajuste && [
      'reajuste',
      'reajuste',
      atrasado ? 'impede' : 'atencao',
      atrasado ? 'Reajuste atrasado' : 'Reajuste a caminho',
      reajuste.explicacao,
    ],
    mesSemFatura(fatos),
    !contrato.valorMensalCentavos && ['valor', 'editar', 'impede', 'Sem valor mensal'],
    !!ilegivel && ['retencoes', 'editar', 'impede', 'Retenções a corrigir', ilegivel],
    !contrato.empresaId && ['empresa', 'editar', 'atencao', 'Sem a empresa que presta'],
    !contrato.fiscal?.servicoId && [
      'servico',
      'editar',
      'atencao',
      'Sem serviço fiscal',
      'A nota fiscal precisa dele.',
    ],
    fatos.equipeLida &&
      faltam > 0 && [
        'equipe',
        'operacao',
        'atencao',
        `${pluralizar(faltam, 'vaga aberta', 'vagas abertas')} na equipe`,
      ],
    efetivo.pedemAMais.length > 0 && [
      'previstos',
      'operacao',
      'atencao',
      'Os postos esperam gente que o contrato já não pede',
      `${emLista(efetivo.pedemAMais)}: na equipe do posto, aperte "Puxar do contrato" e diga desde quando.`,
    ],
    fatos.temViaAssinada === false && ['via', 'documentos', 'info', 'Sem a via assinada'],
  ]
}

/**
 * Position is the rank. A severity absent from this list would get -1 and jump to the top.
 */
const ORDEM = ['impede', 'atencao', 'info']

/** As mais graves primeiro. Do encerrado só interessa o que ainda se tem a receber ou a confirmar. */
export function pendenciasDoContrato(fatos: FatosDoContrato): PendenciaDoContrato[] {
  const { situacao, alerta, texto } = fatos.leitura
  // Suspension is tested first, so its row replaces the alert text. Overdue invoices are checked
  // outside doContratoVivo because they remain owed after the contract has ended.
  const linhas: Linha[] = [
    situacao === 'suspenso'
      ? ['vigencia', 'editar', 'atencao', 'Contrato suspenso', 'Enquanto estiver assim, não é faturado.']
      : (alerta || situacao === 'encerrando') && ['vigencia', 'encerramento', alerta ? 'impede' : 'atencao', texto],
    fatos.vencidoCentavos > 0 && [
      'vencidas',
      'faturas',
      'impede',
      `${formatarCentavos(fatos.vencidoCentavos)} em faturas vencidas`,
    ],
    ...(situacao === 'encerrado' ? [] : doContratoVivo(fatos)),
  ]
  // The sort is stable, so items of equal severity keep the order in which the rows were written
  // above.
  return linhas
    .filter(linha => linha !== false)
    .map(([chave, acao, gravidade, titulo, detalhe]) => ({
      chave,
      acao,
      gravidade,
      titulo,
      detalhe,
      rotuloDaAcao: ACOES_DA_PENDENCIA[acao].rotulo,
    }))
    .sort((a, b) => ORDEM.indexOf(a.gravidade) - ORDEM.indexOf(b.gravidade))
}
