/*
 * Merges everything dated about a contract into one list of uniform events, newest first. Each
 * kind of record is mapped through the same small builder, which turns its moment into a local day
 * and joins its details into one line. Records without a usable day are dropped at the end, so the
 * mappings needn't check for missing dates. The builders for adjustments and amendments are
 * exported for use on their own.
 */
import type { OrdemServico } from '@/campo/ordens/ordemDeServico'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { AditivoDoContrato, Contrato, Fatura, ReajusteDoContrato } from '../../tipos'
import type { EncerramentoDeContrato } from '../contratoSituacao'
import type { DocumentoDoContrato } from '../documentosDoContrato'
import { TIPOS_DE_ADITIVO } from './aditivos'

/**
 * Doubles as the source of the event type and of the filter's labels, in this order.
 */
export const TIPOS_DE_MARCO = {
  aditivo: 'Aditivos',
  reajuste: 'Reajustes',
  documento: 'Documentos',
  ordem: 'Ordens de serviço',
  fatura: 'Faturas',
  encerramento: 'Encerramento',
} as const

export interface MarcoDoContrato {
  dia: Dia
  titulo: string
  detalhe: string
  /**
   * 'inicio' and 'fim' stay outside the table, and so can't be picked in the filter.
   */
  tipo: keyof typeof TIPOS_DE_MARCO | 'inicio' | 'fim'
}

const TITULOS_DO_ENCERRAMENTO = {
  notificado: 'Encerramento notificado',
  revertido: 'Encerramento revertido',
  concluido: 'Contrato encerrado',
}

/**
 * Takes the moment as unknown because callers pass plain days, timestamps or nothing. A timestamp
 * is moved to the local day: 2026-06-01T01:00:00Z becomes 2026-05-31. Empty or false details
 * disappear without leaving a separator behind.
 */
const marco = (
  tipo: MarcoDoContrato['tipo'],
  quando: unknown,
  titulo: string,
  ...detalhes: unknown[]
): MarcoDoContrato => ({
  tipo,
  dia: diaNoFuso(quando),
  titulo,
  detalhe: detalhes.filter(Boolean).join(' · '),
})

export const marcoDoReajuste = ({ em, indice, percentualPct, deCentavos, paraCentavos, por }: ReajusteDoContrato) =>
  marco(
    'reajuste',
    em,
    `Reajuste de ${percentualEmTexto(percentualPct)}`,
    `${indice}: ${formatarCentavos(deCentavos)} para ${formatarCentavos(paraCentavos)}${por ? `, por ${por}` : ''}`,
  )

export function marcoDoAditivo({ numero, tipo, data, descricao, aplicouVigencia, novaVigenciaFim }: AditivoDoContrato) {
  // A number already typed as "Aditivo 3" is kept, while "2" becomes "Aditivo 2". With no number,
  // the trim leaves just "Aditivo".
  const nome = (/^\s*aditivo/i.test(numero) ? numero : `Aditivo ${numero}`).trim()
  // False when the end date was not applied, so the line doesn't announce a term the contract
  // never took.
  const ate = aplicouVigencia && `vigência até ${diaBr(novaVigenciaFim)}`
  // An unknown type is shown as stored. Final dots and semicolons go because a separator may
  // follow: "Prorroga.;" reads "Prorroga · vigência até 09/03/2027".
  return marco(
    'aditivo',
    data,
    `${nome} (${TIPOS_DE_ADITIVO[tipo] ?? tipo})`,
    descricao.trim().replace(/[.;]+$/, ''),
    ate,
  )
}

interface Registros {
  contrato: Contrato
  encerramentos: readonly EncerramentoDeContrato[]
  documentos: readonly Pick<DocumentoDoContrato, 'nome' | 'enviadoEm' | 'arquivado'>[]
  /**
   * An order yields one event, dated by its completion or, while open, by its opening.
   */
  ordens: readonly Pick<OrdemServico, 'numero' | 'titulo' | 'abertaEm' | 'concluidaEm'>[]
  /**
   * An invoice with neither a fiscal note date nor a numbering date has no day yet and falls out
   * of the list.
   */
  faturas: readonly Fatura[]
}

/** Do mais novo ao mais antigo. */
export const linhaDoTempoDoContrato = ({
  contrato,
  encerramentos,
  documentos,
  ordens,
  faturas,
}: Registros): MarcoDoContrato[] =>
  [
    marco('inicio', contrato.vigenciaInicio, 'Início da vigência'),
    marco('fim', contrato.vigenciaFim, 'Fim da vigência'),
    ...(contrato.reajustes ?? []).map(marcoDoReajuste),
    ...(contrato.aditivos ?? []).map(marcoDoAditivo),
    ...encerramentos.map(({ tipo, quando, dataEfeito, porNome }) =>
      marco(
        'encerramento',
        quando,
        TITULOS_DO_ENCERRAMENTO[tipo],
        dataEfeito && `efeito em ${diaBr(dataEfeito)}`,
        porNome,
      ),
    ),
    ...documentos.flatMap(({ arquivado, enviadoEm, nome }) =>
      arquivado ? [] : marco('documento', enviadoEm, 'Documento anexado', nome),
    ),
    ...ordens.map(({ numero, titulo, abertaEm, concluidaEm }) =>
      marco('ordem', concluidaEm || abertaEm, concluidaEm ? 'Ordem concluída' : 'Ordem aberta', numero, titulo),
    ),
    ...faturas.map(({ numero, dataNotaFiscal, numeradaEm, competencia, valorCentavos }) =>
      marco(
        'fatura',
        dataNotaFiscal || numeradaEm,
        numero ? `Fatura ${numero} emitida` : 'Fatura emitida',
        mesBr(competencia),
        formatarCentavos(valorCentavos),
      ),
    ),
  ]
    .filter(({ dia }) => ehDiaIso(dia))
    .sort((a, b) => b.dia.localeCompare(a.dia))
