/*
 * Defines an obligation of the agenda and builds those of one company in one month.
 * `obrigacoesDoMes` asks `agendaTributaria` for the dates found in the given lines, then adds the
 * company, an id, an internal target date and the explanatory texts. It saves nothing: the caller
 * receives plain records without a mark.
 */
import type { Instante } from '@nuvem/comum/valores'
import { agendaTributaria, OBRIGACOES_DO_MES, type ObrigacaoDaAgenda } from '@/data/base/agenda'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { ultimoDiaUtilAte } from '@/data/calendario/diasUteis'

export const AGENDA = 'contabil_agenda'
export const PASTA_DOS_COMPROVANTES = 'contabil/comprovantes'

/** Coleção `contabil_agenda`. */
export interface ObrigacaoDaEmpresa extends ObrigacaoDaAgenda {
  id: string
  empresaId: string
  chave: string
  competencia: Mes
  nome: string
  vencimento: Dia
  meta: Dia
  explicacao: string
  observacao: string
  fonte: { norma: string; url: string }
  situacaoPorUid?: string
  situacaoEm?: Instante
}

/**
 * Calendar days taken off the due date before stepping back to a working day. Due on Monday
 * 2025-06-16, the count lands on Saturday the 14th and the target becomes Friday the 13th.
 */
const DIAS_DE_FOLGA = 2

const NOMES = { ...OBRIGACOES_DO_MES, 'agenda.efd_reinf.entrega': 'EFD-Reinf: entrega' }

/**
 * Typed by the keys of NOMES, so a name added there without an explanation here does not compile.
 */
const EXPLICACOES: Record<keyof typeof NOMES, string> = {
  'agenda.esocial.periodicos.entrega': 'Enviar as remunerações e os pagamentos do mês e fechar o período no eSocial.',
  'agenda.inss.folha.recolhimento': 'Pagar o DARF da DCTFWeb, com as contribuições da folha.',
  'agenda.fgts.mensal.recolhimento': 'Pagar a guia mensal do FGTS Digital.',
  'agenda.dctfweb.mensal.entrega': 'Transmitir a DCTFWeb do mês, depois de fechados o eSocial e a EFD-Reinf.',
  'agenda.efd_reinf.entrega': 'Informar as retenções sobre os serviços prestados e tomados no mês.',
}

/** As que a Base sabe datar, ainda sem a marca de ninguém. */
export const obrigacoesDoMes = (
  empresaId: string,
  competencia: Mes,
  linhas: readonly LinhaDeCalculo[],
): ObrigacaoDaEmpresa[] =>
  agendaTributaria(competencia, linhas, NOMES).flatMap(
    ({ chave, rotulo, dia, texto, alternativa, fonte, url = '' }) => {
      // Without a day there is neither a due date nor a target to compute, so the obligation is
      // left out of the list.
      if (!dia) return []
      // A text that starts with "até" needs no remark; the false it yields is dropped by
      // `filter(Boolean)` below.
      const ressalva = !texto.startsWith('até') && `Vence ${texto}.`
      // The id depends only on company, month and key, so building the same month again gives the
      // same ids, as in "e1__2025-03__agenda-fgts-mensal-recolhimento".
      return {
        id: [empresaId, competencia, chave.replaceAll('.', '-')].join('__'),
        empresaId,
        chave,
        competencia,
        nome: rotulo,
        tipo: 'obrigacao',
        fonte: { norma: fonte, url },
        vencimento: dia,
        meta: ultimoDiaUtilAte(somarDias(dia, -DIAS_DE_FOLGA)),
        explicacao: EXPLICACOES[chave as keyof typeof NOMES],
        observacao: [ressalva, alternativa].filter(Boolean).join(' '),
      }
    },
  )
