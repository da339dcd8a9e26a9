/*
 * Tells where the 13th salary of a year stands in eSocial and which of generating, closing and
 * reopening is allowed now, with the reason when one of the first two is not.
 * situacaoDoDecimoNoEsocial narrows the events to the year, company and environment, counts the
 * S-1200 ones, and passes the possible obstacles to veredito. It reads no clock or database: the
 * day and the records come in as arguments.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import {
  ambienteQueConta,
  type CompetenciaDoEsocial,
  contarEventos,
  type SituacaoDaFolhaNoEsocial,
  situacaoDoMesNoEsocial,
} from '@/cadastro/esocial/competencia'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import type { EventoEsocial } from '@/esocial/tipos'

export interface DecimoDoAno {
  situacao: string
  totais: { pessoas: number }
  pagamentoEm?: Dia | null
}

interface DadosDoDecimo {
  ano: number
  eventos: readonly EventoEsocial[]
  empresaId: string
  ambiente?: AmbienteDoEsocial | null
  /** O do ano: conta também o que outro estabelecimento do CNPJ fechou. */
  registro?: Pick<CompetenciaDoEsocial, 'situacao'>
  decimo?: DecimoDoAno | null
  executa: boolean
  hoje: Dia
}

function bloqueio(situacao: SituacaoDaFolhaNoEsocial, ano: number): string | null {
  if (situacao === 'fechada') return `O 13º de ${ano} está FECHADO no eSocial — para mudar, reabra antes.`
  const processando = situacao === 'fechando' || situacao === 'reabrindo'
  return processando ? 'O governo ainda está processando o 13º — espere o retorno.' : null
}

/**
 * The first obstacle in the list is the one shown, so callers put the most basic first. For
 * example, (false, 'X', 'Y') gives pode false with motivo 'X', and all falsy gives pode true with
 * null.
 */
function veredito(...impedimentos: (string | false | null)[]): { pode: boolean; motivo: string | null } {
  const motivo = impedimentos.find(Boolean) || null
  return { pode: !motivo, motivo }
}

function avisoDoPrazo(ano: number, dias: number): string {
  // A negative count is a missed deadline and is printed without its sign: -3 reads as 3 days ago.
  // Zero gets its own wording, "é hoje".
  if (dias < 0) return `O prazo da folha do 13º no eSocial era 20/12/${ano} — passou há ${-dias} dia(s).`
  const quando = dias ? `(faltam ${pluralizar(dias, 'dia', 'dias')})` : '— é hoje'
  return `Prazo da folha do 13º no eSocial: 20/12/${ano} ${quando}.`
}

export function situacaoDoDecimoNoEsocial(dados: DadosDoDecimo) {
  const { ano, eventos, empresaId, ambiente, registro, decimo, executa, hoje } = dados
  const ligado = !!ambiente && ambiente !== 'desligado'
  // The 13th uses the bare year as its competence, so '2025' matches and '2025-12' does not.
  const doAno = eventos
    .filter(e => e.competencia === String(ano) && e.empresaId === empresaId)
    .filter(e => e.ambiente === ambienteQueConta(ambiente))
  const s1200 = contarEventos(doAno, 'S-1200')
  // The record prevails; the events are used to deduce the situation only when there is no record.
  const situacao = registro?.situacao ?? situacaoDoMesNoEsocial(doAno)
  const decimoFechado =
    decimo?.situacao === 'fechada' ? { pessoas: decimo.totais.pessoas, pagamentoEm: decimo.pagamentoEm ?? null } : null
  const semAcesso = executa ? !ligado && 'O eSocial desta empresa está desligado.' : 'Só Admin e RH pedem ao eSocial.'
  // With 10 events and 8 accepted, 2 are missing and closing is blocked. With none accepted the
  // earlier message is shown instead, which also covers a year with no events, where this
  // difference is 0.
  const faltam = s1200.total - s1200.aceitos
  const prazo = `${ano}-12-20`
  const diasParaOPrazo = diasEntre(hoje, prazo) ?? 0
  return {
    ano,
    decimoFechado,
    s1200,
    situacao,
    podeGerar: veredito(
      semAcesso,
      !decimoFechado && `Feche o 13º completo de ${ano} na tela do 13º Salário primeiro.`,
      bloqueio(situacao, ano),
    ),
    podeFechar: veredito(
      semAcesso,
      bloqueio(situacao, ano),
      !s1200.aceitos && 'Nenhuma remuneração do 13º foi aceita ainda: gere e envie antes.',
      faltam > 0 && `Faltam ${faltam} remuneração(ões) do 13º sem o aceite do governo.`,
    ),
    podeReabrir: executa && situacao === 'fechada',
    prazo,
    diasParaOPrazo,
    avisoDoPrazo: situacao === 'fechada' ? null : avisoDoPrazo(ano, diasParaOPrazo),
  }
}
