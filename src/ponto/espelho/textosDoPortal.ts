/*
 * Words the answers given to published documents as short Portuguese phrases. A superseded answer
 * goes through the same function as a current one, then gains its dates and what became of its
 * paper.
 */
import {
  RESPOSTAS_DO_DOCUMENTO,
  type RespostaAnterior,
  type RespostaDoPublicado,
  resumoDasRespostas,
} from '@/comunicacao/publicados/respostas'
import { dataHoraBrAs } from '@/data/calendario/textos'

export function contagemDoPortal(publicados: readonly RespostaDoPublicado[], anteriores: number, mudaram = 0): string {
  const { concordo, ressalva, discordo, semResposta, naoAbertos } = resumoDasRespostas(publicados)
  // Each optional part brings its own leading separator and becomes an empty string when its count
  // is zero, so the join leaves no stray dots.
  return [
    `${publicados.length} publicado(s) · ${concordo} concordaram · ${ressalva} com ressalva · ${discordo} não concordaram · ${semResposta} sem resposta`,
    naoAbertos ? ` (${naoAbertos} nem abriram)` : '',
    anteriores ? ` · ${anteriores} resposta(s) anterior(es) guardada(s)` : '',
    mudaram ? ` · em ${mudaram} o ponto mudou depois` : '',
  ].join('')
}

export function textoDaResposta({ ciencia }: RespostaDoPublicado): string {
  if (!ciencia) return 'só abriu'
  const rotulo = ciencia.resposta ? RESPOSTAS_DO_DOCUMENTO[ciencia.resposta] : 'ciência dada'
  return ciencia.ressalva ? `${rotulo}: ${ciencia.ressalva}` : rotulo
}

export function textoDaRespostaAnterior(anterior: RespostaAnterior): string {
  const { ciencia, abertoEm, motivo, substituidoEm, substituidoPor } = anterior
  const papel = `papel ${motivo === 'apagado' ? 'apagado' : 'republicado'} em ${dataHoraBrAs(substituidoEm)}`
  // An answer without ciencia was only opened, so abertoEm stands in for the missing date.
  return `${textoDaResposta(anterior)} · respondida em ${dataHoraBrAs(ciencia?.em ?? abertoEm)} · ${papel}${substituidoPor ? ` por ${substituidoPor}` : ''}`
}
