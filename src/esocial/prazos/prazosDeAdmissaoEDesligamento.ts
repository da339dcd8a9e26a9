/*
 * Lists, for one company and month, the admissions and dismissals the government has yet to
 * accept, with the days left and a sentence for each. maisAdiantados first picks one event per
 * code and person. Each person then goes through pendente for both entries of FATOS or, if they
 * never started, through porCancelar alone. Both return an empty array when there is nothing to
 * show, which flatMap drops.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { dataDaSaida, nuncaEntrou } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { vaiAoEsocial } from '../admissao/categoria'
import { diaDaChegada } from '../admissao/contrato'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '../tipos'
import { contagemDoPrazo } from './contagemDoPrazo'
import { fatoDeUmEvento } from './fatoDeUmEvento'
import { prazoDoFato } from './prazoDoFato'

/**
 * Exactly 45 days ahead still shows, and so does an entry with no deadline at all.
 */
const HORIZONTE_EM_DIAS = 45

/**
 * Runs from furthest along to least; an event in a situation not listed here is ignored, as if it
 * did not exist.
 */
const PRECEDENCIA: readonly SituacaoDoEventoEsocial[] = [
  'aceito',
  'enviado',
  'na_fila',
  'aguardando_dependencia',
  'rejeitado',
  'rascunho',
]

export interface MesDasAdmissoes {
  ambiente: AmbienteDoEsocial | null | undefined
  empresaId: string
  competencia: Mes
  hoje: Dia
  /**
   * When left out, prazoDoFato uses the rows of fonteDaBase.
   */
  linhas?: readonly LinhaDeCalculo[]
  eventos: readonly EventoEsocial[]
  funcionarios: readonly Funcionario[]
  freelancerPelaLotacao?: (funcionarioId: string) => boolean
}

export interface PrazoDaPessoa {
  funcionarioId: string
  nome: string
  tipo: 'admissao' | 'desligamento'
  codigo: string
  diaDoFato: Dia
  /**
   * An event that is neither rejected nor accepted is a_caminho, even a rascunho.
   */
  estado: 'recusado' | 'a_caminho' | 'sem_evento'
  eventoId: string | null
  prazo: Dia | null
  semPrazo: string | null
  dias: number | null
  texto: string
}

const FATOS = [
  { tipo: 'admissao', codigo: 'S-2200', verbo: 'admitido', diaDe: diaDaChegada },
  { tipo: 'desligamento', codigo: 'S-2299', verbo: 'desligado', diaDe: dataDaSaida },
] as const

/** Por código e pessoa, o evento que chegou mais longe. De quem foi readmitido, os do contrato de agora. */
function maisAdiantados({ eventos, ambiente, funcionarios }: MesDasAdmissoes): Map<string, EventoEsocial> {
  // Pairs each person with the registration numbers of earlier contracts, so that an admission
  // accepted for a past contract does not hide the one missing for the present contract.
  const acabaram = new Set(
    funcionarios.flatMap(({ id, contratosAnteriores = [] }) =>
      contratosAnteriores.map(({ matricula, matriculaNoEsocial }) => `${id} ${matriculaNoEsocial || matricula}`),
    ),
  )
  // A Map keeps the last entry of a repeated key, so the sort puts the furthest along last: a
  // rascunho (index 5) comes before an aceito (0) and is overwritten. The filters have already
  // made a new array, so sorting leaves the caller's untouched.
  return new Map(
    eventos
      .filter(evento => evento.ambiente === ambiente && PRECEDENCIA.includes(evento.situacao))
      .filter(({ referencia }) => !acabaram.has(`${referencia?.funcionarioId} ${referencia?.matricula}`))
      .sort((a, b) => PRECEDENCIA.indexOf(b.situacao) - PRECEDENCIA.indexOf(a.situacao))
      .map(evento => [`${evento.codigo} ${evento.referencia?.funcionarioId}`, evento]),
  )
}

/** As admissões e os desligamentos do mês que o governo ainda não aceitou, do mais urgente para o menos. */
export function prazosDeAdmissaoEDesligamento(dados: MesDasAdmissoes): PrazoDaPessoa[] {
  const { ambiente, empresaId, competencia, hoje, linhas, freelancerPelaLotacao } = dados
  if (!ambiente || ambiente === 'desligado' || !ehMes(competencia) || !ehDiaIso(hoje)) return []
  const eventos = maisAdiantados(dados)

  function pendente(ficha: Funcionario, { tipo, codigo, verbo, diaDe }: (typeof FATOS)[number]): PrazoDaPessoa | [] {
    const dia = diaDe(ficha)
    const evento = eventos.get(`${codigo} ${ficha.id}`)
    if (!dia?.startsWith(competencia) || evento?.situacao === 'aceito') return []
    // An admission the government already holds is skipped only in producao; in other environments
    // it is still listed.
    if (tipo === 'admissao' && ambiente === 'producao' && ficha.esocial?.admissaoNoGoverno) return []
    if (!vaiAoEsocial(ficha, freelancerPelaLotacao?.(ficha.id))) return []
    const transferencia = ehDiaIso(ficha.esocial?.transferencia?.dtTransf)
    // The dismissal reason is read from the event; without one, prazoDoFato counts by the ordinary
    // dismissal rule.
    const prazo = prazoDoFato(
      { codigo, dia, transferencia, mtvDeslig: evento && fatoDeUmEvento(evento).mtvDeslig },
      linhas,
    )
    const { dias, texto } = contagemDoPrazo(prazo, hoje)
    if (dias !== null && dias > HORIZONTE_EM_DIAS) return []
    const comEvento = evento?.situacao === 'rejeitado' ? 'recusado' : 'a_caminho'
    return {
      funcionarioId: ficha.id,
      nome: ficha.nome?.trim() || ficha.id,
      tipo,
      codigo,
      diaDoFato: dia,
      eventoId: evento?.id ?? null,
      prazo: prazo.dia,
      semPrazo: prazo.semPrazo,
      dias,
      estado: evento ? comEvento : 'sem_evento',
      texto: `${verbo} em ${diaBr(dia)} · ${texto}`,
    }
  }

  /** De quem desistiu antes do primeiro dia, o governo só tem de esquecer a admissão. */
  function porCancelar(ficha: Funcionario): PrazoDaPessoa | [] {
    const [diaDoFato, evento] = [diaDaChegada(ficha), eventos.get(`S-2200 ${ficha.id}`)]
    // With no event, both ids can be undefined and match, but the test for aceito below returns
    // empty in that case anyway.
    const jaSePediu = dados.eventos.some(um => um.referencia?.eventoExcluidoId === evento?.id && estaEmAberto(um))
    if (!diaDoFato?.startsWith(competencia) || evento?.situacao !== 'aceito' || jaSePediu) return []
    return {
      funcionarioId: ficha.id,
      nome: ficha.nome?.trim() || ficha.id,
      tipo: 'admissao',
      codigo: 'S-2200',
      diaDoFato,
      estado: 'sem_evento',
      eventoId: evento.id,
      prazo: null,
      semPrazo: null,
      dias: 0,
      texto: `saiu em ${diaBr(dataDaSaida(ficha))}, antes da admissão: cancele a contratação`,
    }
  }

  // Null days sort last; two of them give Infinity - Infinity, which is NaN and falsy, so the name
  // decides. Cancellations carry dias 0 and fall after the overdue, level with what is due today.
  return dados.funcionarios
    .filter(ficha => ficha.empresaId === empresaId && !ficha.contratacaoCancelada)
    .flatMap(ficha => (nuncaEntrou(ficha) ? porCancelar(ficha) : FATOS.flatMap(fato => pendente(ficha, fato))))
    .sort((a, b) => (a.dias ?? Infinity) - (b.dias ?? Infinity) || compararTexto(a.nome, b.nome))
}
