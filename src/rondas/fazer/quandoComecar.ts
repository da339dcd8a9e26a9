import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, instanteDoDia, partesNoFuso } from '@/data/calendario/fuso'
import { DIAS_CURTOS, diaEMes, duracaoEmHoras } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { estaLigada } from '../baseamento/janelas'
import { baseEmServico, proximaJanela } from '../baseamento/pontoBase'
import { ANTECIPACAO_PADRAO_MIN, ehPontoBase, proximaVolta, type VoltaComDia } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../tipos'

export interface QuandoComecar {
  pode: boolean
  detalhe: string
  /** "Volta das 08:00 — é agora" */
  destaque: string
  botao: string
  dica: string
  /** De um percurso: a que se vai começar. */
  volta?: VoltaComDia
}

function quandoAbre({ emMs, faltamMin, janela }: NonNullable<ReturnType<typeof proximaJanela>>): string {
  if (faltamMin < 60) return `abre em ${faltamMin} min`
  if (faltamMin < 24 * 60) return `abre em ${duracaoEmHoras(faltamMin)}`
  const { dataISO } = partesNoFuso(emMs)
  return `abre ${DIAS_CURTOS[new Date(`${dataISO}T12:00Z`).getUTCDay()]}, ${diaEMes(dataISO)} às ${janela.inicio}`
}

function daBase({ janelasBase, diasSemana }: Ronda, agora: number, semHora: boolean): QuandoComecar {
  const ligadas = (janelasBase ?? []).filter(estaLigada)
  const proxima = proximaJanela(ligadas, agora, diasSemana)
  const pode = baseEmServico({ janelas: ligadas, diasSemana, agoraMs: agora }) || (semHora && !!proxima)
  const horarios = [...new Set(ligadas.map(({ inicio, fim }) => `${inicio}–${fim}`))].join(' · ')
  return {
    pode,
    detalhe: ['Ponto base', horarios, !pode && proxima && quandoAbre(proxima)].filter(Boolean).join(' · '),
    destaque: pode ? 'É agora' : '',
    ...(pode
      ? { botao: 'Iniciar', dica: 'Iniciar o ponto base' }
      : { botao: proxima ? `Libera ${proxima.janela.inicio}` : 'Sem janela', dica: 'Libera 15 min antes da janela' }),
  }
}

/**
 * O que a linha de uma ronda diz, e se já se pode começá-la. `semHora`: o aparelho perdeu a hora, e pode já ser tempo da que ele
 * julga que vem depois.
 */
export function quandoComecar(
  ronda: Ronda,
  execucoes: readonly ExecucaoRonda[],
  agora: number,
  semHora = false,
): QuandoComecar {
  if (ehPontoBase(ronda)) return daBase(ronda, agora, semHora)
  // Quem está no posto num dia sem serviço pode fazê-la, ainda que ninguém a espere.
  const proxima = (quando: number) => proximaVolta({ ...ronda, semServico: [] }, execucoes, quando)
  // Feitas todas as do dia em que o aparelho julga estar, a que se vai fazer é a primeira do seguinte.
  const volta = proxima(agora) ?? (semHora ? proxima(instanteDoDia(somarDias(diaNoFuso(agora), 1))) : undefined)
  const pontos = pluralizar(ronda.checkpoints.length, 'ponto', 'pontos')
  if (!volta)
    return {
      pode: false,
      detalhe: `${pontos} · voltas de hoje encerradas`,
      destaque: '',
      botao: 'Encerrada',
      dica: 'Sem volta programada agora',
    }
  const { hora, status } = volta
  if (status !== 'aguardando' && !semHora)
    return {
      pode: false,
      detalhe: `${pontos} · próxima volta ${hora}`,
      destaque: '',
      botao: `Libera ${hora}`,
      dica: `Libera ${ronda.alertas?.antecipacaoMin ?? ANTECIPACAO_PADRAO_MIN} min antes das ${hora}`,
    }
  return {
    pode: true,
    detalhe: pontos,
    destaque: status === 'aguardando' ? `Volta das ${hora} — é agora` : `Volta das ${hora}`,
    volta,
    botao: 'Iniciar',
    dica: 'Iniciar a ronda',
  }
}
