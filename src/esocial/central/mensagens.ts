import type { LocalDaCorrecao } from '@/cadastro/esocial/pendencia'
import { estaMarcado } from '@/cadastro/esocial/situacoes'
import { compararTexto } from '@/data/texto/basico'
import type { EventoEsocial, OcorrenciaDoEvento } from '../tipos'
import { avisosDoGoverno, fraseDaRecusa, fraseDoAviso, ocorrenciaDaRecusa } from './frases'
import { traduzirOcorrencia } from './ocorrencias'

type Eventos = readonly EventoEsocial[]

export interface GrupoDeEventos {
  mensagem: string
  codigo: string
  quantos: number
  eventos: EventoEsocial[]
  ondeCorrigir: LocalDaCorrecao | null
}

/** O lugar que a tradução aponta, no registro de que o evento trata. */
export function ondeCorrigirOEvento(
  { referencia, empresaId }: EventoEsocial,
  ocorrencia: OcorrenciaDoEvento | undefined,
): LocalDaCorrecao | null {
  const onde = traduzirOcorrencia(ocorrencia, referencia)?.ondeCorrigir
  if (!onde) return null
  const registros: Record<string, string | undefined> = {
    funcionarios: referencia?.funcionarioId,
    prestadores: referencia?.funcionarioId,
    empresas: empresaId,
    esocial: referencia?.codRubr,
  }
  return { ...onde, id: registros[onde.tela] ?? null }
}

interface Mensagem {
  chave: string
  mensagem: string
  evento: EventoEsocial
  ocorrencia?: OcorrenciaDoEvento
}

function agrupar(mensagens: readonly Mensagem[]): GrupoDeEventos[] {
  const grupos = new Map<string, GrupoDeEventos>()
  for (const { chave, mensagem, evento, ocorrencia } of mensagens) {
    const codigo = ocorrencia?.codigo ?? ''
    const grupo = grupos.get(chave) ?? { mensagem, codigo, quantos: 0, eventos: [], ondeCorrigir: null }
    grupos.set(chave, grupo)
    if (grupo.eventos.at(-1) !== evento) grupo.quantos = grupo.eventos.push(evento)
    grupo.ondeCorrigir ??= ondeCorrigirOEvento(evento, ocorrencia)
  }
  return [...grupos.values()].sort((a, b) => b.quantos - a.quantos || compararTexto(a.mensagem, b.mensagem))
}

const nas = (eventos: Eventos, ...situacoes: EventoEsocial['situacao'][]) =>
  eventos.filter(evento => situacoes.includes(evento?.situacao))

const agruparRecusas = (eventos: Eventos): GrupoDeEventos[] =>
  agrupar(
    nas(eventos, 'rejeitado').map(evento => {
      const ocorrencia = ocorrenciaDaRecusa(evento)
      const mensagem = fraseDaRecusa(ocorrencia, evento.ultimoErro, evento.referencia)
      return { chave: mensagem, mensagem, evento, ocorrencia }
    }),
  )

export const temAviso = (evento: EventoEsocial): boolean => avisosDoGoverno(evento).length > 0

export function agruparAvisos(eventos: Eventos): { eventos: number; grupos: GrupoDeEventos[] } {
  const avisados = nas(eventos, 'aceito').filter(temAviso)
  const mensagens = avisados.flatMap(evento =>
    avisosDoGoverno(evento).map(ocorrencia => {
      const mensagem = fraseDoAviso(ocorrencia)
      return { chave: `${ocorrencia.codigo}|${mensagem}`, mensagem, evento, ocorrencia }
    }),
  )
  return { eventos: avisados.length, grupos: agrupar(mensagens) }
}

export function resumoDoPedeAcao(eventos: Eventos) {
  const rejeitados = agruparRecusas(eventos)
  const rascunhos = nas(eventos, 'rascunho')
  const dependencias = nas(eventos, 'aguardando_dependencia')
  const passageiras = nas(eventos, 'na_fila').filter(({ tentativas = 0 }) => tentativas > 0)
  const marcados = eventos.filter(evento => estaMarcado(evento)).length
  return {
    rejeitados,
    totalRejeitados: rejeitados.reduce((total, { quantos }) => total + quantos, 0),
    rascunhos,
    dependencias,
    passageiras,
    marcados,
    aCaminho: nas(eventos, 'enviado', 'na_fila').length - passageiras.length - marcados,
    nada: [rejeitados, rascunhos, dependencias, passageiras].every(lista => !lista.length),
  }
}

export const maisNovoPrimeiro = (a: EventoEsocial, b: EventoEsocial): number =>
  compararTexto(b.criadoEm, a.criadoEm) || compararTexto(a.rotulo, b.rotulo)

export function contagensDaFila(eventos: Eventos, aceitos?: Eventos | null, ordem = maisNovoPrimeiro) {
  const confirmados = aceitos && nas(aceitos, 'aceito')
  return {
    paraEnviar: nas(eventos, 'rascunho', 'aguardando_dependencia', 'na_fila').sort(ordem),
    noGoverno: nas(eventos, 'enviado').sort(ordem),
    recusados: nas(eventos, 'rejeitado').sort(ordem),
    comAviso: confirmados?.filter(temAviso) ?? null,
    aceitos: confirmados?.filter(evento => !temAviso(evento)) ?? null,
  }
}
