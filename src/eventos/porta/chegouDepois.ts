import type { Prestador } from '@/cadastro/prestador'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { equipeNasVagas } from '../noite/contasDaNoite'
import type { Escalado, Evento } from '../tipos'
import type { PresencaDeEvento, TrocaNaPorta } from '../tiposDaNoite'
import { estaEncerrado, portaAtende } from './noitesDaPorta'

const ESTADOS: Readonly<Record<string, string>> = { Bloqueado: 'bloqueado', Inativo: 'inativo' }

/** O que se diz de todo check-in que chegou depois: a ficha e a noite podem ter mudado. */
function doCadastro(evento: Evento, em: string, nome: string, ficha: Pick<Prestador, 'status'> | null): string[] {
  const estado = ficha ? ESTADOS[ficha.status ?? ''] : 'apagado'
  const ms = Date.parse(em)
  const acabou = evento.status === 'Cancelado' ? 'cancelado' : estaEncerrado(evento) && 'encerrado'
  return [
    ...(estado ? [`O cadastro de ${nome} está ${estado} hoje.`] : []),
    // Quem encerrou contou a equipe sem ela, e é por essa conta que a casa assina.
    ...(acabou ? [`O check-in de ${nome} só chegou depois de o evento ser ${acabou}.`] : []),
    ...(portaAtende(evento, ms, diaNoFuso(ms))
      ? []
      : [`${nome} entrou às ${horaDoInstante(ms)}, fora do horário que o evento tem hoje.`]),
  ]
}

function porqueSaiu(escalado: Escalado | undefined, nome: string, entradaEm: string): string | null {
  if (!escalado) return `${nome} já não estava na equipe.`
  const { substituidoPorNome, autorizacao, confirmacao, respondidoEm } = escalado
  const antes = (em: string | null | undefined) => !em || Date.parse(em) < Date.parse(entradaEm)
  if (substituidoPorNome) return antes(autorizacao?.em) ? `${substituidoPorNome} já estava no lugar de ${nome}.` : null
  return confirmacao === 'recusado' && antes(respondidoEm) ? `${nome} tinha recusado o convite.` : null
}

export interface Conferida {
  foraDaEscala: boolean
  paraConferir: string[]
}

/** O que vai na presença; de quem chegou com rede, nada. */
export const naPresenca = ({ foraDaEscala, paraConferir }: Conferida): Partial<PresencaDeEvento> => ({
  ...(foraDaEscala && { foraDaEscala }),
  ...(paraConferir.length && { paraConferir }),
})

/** O que o tablet não sabia ao deixar entrar alguém da equipe, e se a pessoa já tinha saído dela. */
export function conferirEntrada(
  evento: Evento,
  { prestadorId, prestadorNome: nome, entradaEm }: PresencaDeEvento,
  ficha: Pick<Prestador, 'status'> | null,
): Conferida {
  const escalado = evento.escalados.find(e => e.prestadorId === prestadorId)
  const fezSeDepois = (acao: 'remover' | 'anularCheckin') =>
    evento.campoHistorico?.some(
      h => h.acao === acao && h.prestadorId === prestadorId && Date.parse(h.em) >= Date.parse(entradaEm),
    )
  const tiradaDepois = fezSeDepois('remover')
  const saiu = !escalado && tiradaDepois ? null : porqueSaiu(escalado, nome, entradaEm)
  const noLugar = !saiu && escalado?.substituidoPorNome
  const paraConferir = [
    ...(saiu ? [saiu] : []),
    ...(fezSeDepois('anularCheckin') ? [`A presença de ${nome} neste evento já tinha sido anulada.`] : []),
    ...(noLugar ? [`${noLugar} entrou no lugar de ${nome}, que já tinha feito o check-in.`] : []),
    ...doCadastro(evento, entradaEm, nome, ficha),
  ]
  return { foraDaEscala: !!saiu, paraConferir }
}

interface NaTroca {
  ficha: Pick<Prestador, 'status'> | null
  /** Quem a autorizou ainda pode fazê-lo. */
  autoriza: boolean
  temLugar: boolean
  /** Quem se substituiu também fez o check-in. */
  faltouVeio: boolean
}

/** A presença de quem entrou por uma troca que o servidor já conferiu. */
export const conferidaPelaTroca = (
  evento: Pick<Evento, 'escalados'>,
  { prestadorId, semLugar, paraConferir = [] }: Pick<TrocaNaPorta, 'prestadorId' | 'semLugar' | 'paraConferir'>,
): Conferida => ({
  foraDaEscala: !!semLugar && !equipeNasVagas(evento).some(e => e.prestadorId === prestadorId),
  paraConferir,
})

/** O que teria barrado uma substituição, se o tablet tivesse rede. */
export function conferirTroca(evento: Evento, troca: TrocaNaPorta, como: NaTroca): string[] {
  const { prestadorId, prestadorNome: nome, substituidoId, substituidoNome, funcao, autorizacao, em } = troca
  const outro = evento.escalados.find(e => e.prestadorId === substituidoId)?.substituidoPorNome
  const jaNaEquipe = equipeNasVagas(evento).some(e => e.prestadorId === prestadorId)
  const lugar = como.faltouVeio
    ? `${substituidoNome} também fez o check-in.`
    : outro
      ? `${outro} já estava no lugar de ${substituidoNome}.`
      : !como.temLugar && !jaNaEquipe && `As vagas de ${funcao} já estavam preenchidas.`
  return [
    ...(lugar ? [lugar] : []),
    ...(jaNaEquipe ? [`${nome} já estava na equipe.`] : []),
    ...(como.autoriza ? [] : [`${autorizacao.nome} não autoriza substituições hoje.`]),
    ...doCadastro(evento, em, nome, como.ficha),
  ]
}
