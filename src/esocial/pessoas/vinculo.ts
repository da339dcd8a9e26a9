import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { aindaSeDescarta, estaDePe } from '@/cadastro/esocial/situacoes'
import type { Dia } from '@/data/calendario/dias'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '../tipos'

/** O que as operações de uma pessoa leem da entrada dos eventos dela. */
export interface EntradaDaPessoa {
  contrato?: { matricula?: string | null; dtAdm?: Dia; [campo: string]: unknown }
  sucessao?: { dtTransf?: Dia } | null
  dtAlteracao?: Dia
  inicio?: {
    dtIniAfast?: Dia
    codMotAfast?: string
    observacao?: string
    infoMesmoMtv?: string
    tpAcidTransito?: string
  } | null
  fim?: { dtTermAfast?: Dia } | null
  dtDeslig?: Dia
  mtvDeslig?: string
  transferenciaId?: string | null
  dtEfetRetorno?: Dia
  pagamentos?: { tpPgto?: number | string; perRef?: string }[]
  [campo: string]: unknown
}

export type EventoDaPessoa = EventoEsocial<EntradaDaPessoa>

export const A_CAMINHO: readonly SituacaoDoEventoEsocial[] = ['aguardando_dependencia', 'na_fila', 'enviado']
export const NO_GOVERNO_OU_A_CAMINHO: readonly SituacaoDoEventoEsocial[] = [...A_CAMINHO, 'aceito']

export const ESOCIAL_DESLIGADO = 'O eSocial desta empresa está desligado: ligue o ambiente na Central do eSocial.'

export const estaACaminho = ({ situacao }: EventoDaPessoa): boolean => A_CAMINHO.includes(situacao)

export const doAmbiente = (eventos: readonly EventoDaPessoa[], ambiente: AmbienteDoEsocial | undefined) =>
  eventos.filter(evento => evento.id && evento.codigo && evento.ambiente === ambiente)

/** `empresas` são as do mesmo empregador: os eventos de quem passou da matriz à filial são de uma e de outra. */
export const doEmpregador = (eventos: readonly EventoDaPessoa[], empresas: readonly string[]) =>
  eventos.filter(({ empresaId }) => !empresaId || empresas.includes(empresaId))

export const aceitos = (eventos: readonly EventoDaPessoa[], codigo: string) =>
  eventos.filter(evento => evento.codigo === codigo && evento.situacao === 'aceito')

export const exclusoesDe = (eventos: readonly EventoDaPessoa[], id: string) =>
  eventos.filter(({ codigo, referencia }) => codigo === 'S-3000' && referencia?.eventoExcluidoId === id)

export const matriculaDoEvento = ({ referencia, entrada }: EventoDaPessoa): string | null =>
  referencia?.matricula ?? entrada?.contrato?.matricula ?? null

/** As retificações e as exclusões paradas de uns eventos: enquanto existem, não se pede outra. */
export const noCaminhoDe = (eventos: readonly EventoDaPessoa[], alvos: readonly EventoDaPessoa[]) =>
  eventos.filter(
    evento =>
      aindaSeDescarta(evento) &&
      alvos.some(({ id }) => id === evento.substitui?.eventoId || id === evento.referencia?.eventoExcluidoId),
  )

export const diaDoDesligamento = ({ entrada }: EventoDaPessoa): Dia => entrada?.dtDeslig?.slice(0, 10) ?? ''

export const ultimoRetorno = (eventos: readonly EventoDaPessoa[]): Dia =>
  aceitos(eventos, 'S-2298')
    .map(({ entrada }) => entrada?.dtEfetRetorno ?? '')
    .sort()
    .at(-1) ?? ''

/** Pela data, e só depois pela versão: a versão mais alta pode ser a de um vínculo antigo, retificado. */
export const desligamentosAceitos = (eventos: readonly EventoDaPessoa[]) =>
  aceitos(eventos, 'S-2299').sort(
    (a, b) => diaDoDesligamento(b).localeCompare(diaDoDesligamento(a)) || (b.versao ?? 1) - (a.versao ?? 1),
  )

/** Os que nenhuma reintegração desfez, do mais novo para o mais antigo. */
export const desligamentosEmVigor = (eventos: readonly EventoDaPessoa[]) =>
  desligamentosAceitos(eventos).filter(evento => ultimoRetorno(eventos) <= diaDoDesligamento(evento))

export const desligamentoDaMatricula = (eventos: readonly EventoDaPessoa[], matricula: string | null) =>
  desligamentosEmVigor(eventos).find(evento => (matriculaDoEvento(evento) ?? '') === (matricula ?? ''))

export const admissaoViva = (eventos: readonly EventoDaPessoa[]) =>
  aceitos(eventos, 'S-2200').find(admissao => !desligamentoDaMatricula(eventos, matriculaDoEvento(admissao)))

export interface PessoaNoEsocial {
  ambiente: AmbienteDoEsocial | undefined
  /** Os do empregador de agora. */
  eventos: readonly EventoDaPessoa[]
  admissaoNoGovernoProducao: boolean
}

export function admitidaNoGoverno({ ambiente, eventos, admissaoNoGovernoProducao }: PessoaNoEsocial) {
  if (!ambiente || ambiente === 'desligado') return false
  return !!admissaoViva(doAmbiente(eventos, ambiente)) || (ambiente === 'producao' && admissaoNoGovernoProducao)
}

/** O que já saiu daqui e ainda não tem resposta segura qualquer correção. */
export function travaDoQueEstaEmVoo(eventos: readonly EventoDaPessoa[]): string[] {
  const emVoo = eventos.filter(
    ({ codigo, situacao, loteId, emDuvida }) =>
      codigo !== 'S-3000' &&
      (situacao === 'enviado' || (situacao === 'na_fila' && loteId) || (emDuvida && situacao !== 'aceito')),
  )
  const codigos = [...new Set(emVoo.map(({ codigo }) => codigo))].join(', ')
  return emVoo.length
    ? [`${emVoo.length} evento(s) desta pessoa estão a caminho do governo (${codigos}): espere o retorno.`]
    : []
}

/** Entre os aceitos e os em aberto. */
export const ultimaVersao = (eventos: readonly EventoDaPessoa[]): EventoDaPessoa | undefined =>
  eventos.filter(estaDePe).sort((a, b) => (b.versao ?? 1) - (a.versao ?? 1))[0]
