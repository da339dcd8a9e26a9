/*
 * Builds the steps a person can record at a stop, each as a Passo that closes over what was
 * gathered. Nothing is saved here: mudar computes a new visit from the one it receives, while
 * dizer and falha only word the outcome. Steps with images list them in fotos, but what enters the
 * visit is the caminhos handed to mudar. The clock is read when mudar runs, not when the step is
 * built.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { pluralizar, primeiroNome } from '@/data/texto/basico'
import type { ModeloLido } from '../checklists/checklistMotor'
import { MAXIMO_DE_FOTOS_POR_ITEM } from '../checklists/limites'
import type { ResultadoDoPreenchimento } from '../checklists/preencher/tipos'
import type { MudancaDaRota } from './gravarRota'
import type { ParadaDaRota, VisitaAoPosto } from './visitaEstado'

/** O que se registra num posto: como muda a visita, e o que se diz a quem o fez. */
export interface Passo {
  parada: ParadaDaRota
  /** O que está sendo feito, para a roda girar no botão certo. */
  oQue: string
  rotulo: string
  fotos?: readonly string[]
  recusa?: string
  /** O que muda também na rota. */
  daRota?: MudancaDaRota
  /**
   * Must return a new visit and leave the given one untouched. Steps without images ignore
   * caminhos.
   */
  mudar: (visita: VisitaAoPosto, caminhos: string[]) => VisitaAoPosto
  dizer: (chegou: boolean) => string
  /** Quando a foto não se guarda. */
  falha?: (motivo: string) => string
}

/**
 * The i is the position in visita.obrigacoes, not an id; a position outside the list changes
 * nothing.
 */
export const fotosDaObrigacao = (parada: ParadaDaRota, i: number, fotos: readonly string[]): Passo => ({
  parada,
  oQue: `o${i}`,
  rotulo: 'a foto da obrigação',
  fotos,
  // The first feitaEm stays when more photos come. Older photos precede the new ones, so once the
  // maximum is reached it is the new ones that are cut.
  mudar: (visita, caminhos) => ({
    ...visita,
    obrigacoes: visita.obrigacoes.map((obrigacao, lugar) =>
      lugar === i
        ? {
            ...obrigacao,
            feitaEm: obrigacao.feitaEm ?? agoraEmISO(),
            fotos: [...obrigacao.fotos, ...caminhos].slice(0, MAXIMO_DE_FOTOS_POR_ITEM),
          }
        : obrigacao,
    ),
  }),
  dizer: chegou =>
    chegou
      ? `${fotos.length === 1 ? 'Foto registrada' : `${fotos.length} fotos registradas`} ✔`
      : 'Foto guardada no aparelho — sobe sozinha quando o sinal voltar.',
  falha: motivo => `A foto não foi guardada: ${motivo}. Tente de novo.`,
})

export const checklistFeito = (
  parada: ParadaDaRota,
  { id: modeloId, nome }: Pick<ModeloLido, 'id' | 'nome'>,
  resultado: ResultadoDoPreenchimento,
): Passo => ({
  parada,
  oQue: 'checklist',
  rotulo: 'o resultado do checklist',
  // The order decides who wins: the earlier checklist first, then the model, then the result, so a
  // repeated checklist replaces the old figures but keeps fields the result does not bring.
  mudar: visita => ({ ...visita, checklist: { ...visita.checklist, modeloId, nome, ...resultado } }),
  dizer: () =>
    resultado.naoConformes
      ? `Checklist enviado — ${pluralizar(resultado.naoConformes, 'ponto', 'pontos')} de atenção já ${resultado.naoConformes === 1 ? 'vira' : 'viram'} plano de ação.`
      : 'Checklist enviado — tudo em ordem.',
})

export const ocorrenciaVista = (
  parada: ParadaDaRota,
  { texto, fotos, respondendo }: { texto: string; fotos: readonly string[]; respondendo: boolean },
): Passo => ({
  parada,
  oQue: 'oc',
  rotulo: 'a ocorrência',
  fotos,
  mudar: (visita, caminhos) => {
    // Read once so that the observation and the answer carry the same instant.
    const em = agoraEmISO()
    // The answer is set only if the person was answering the question or it already had one, in
    // which case 'nao' turns into 'sim'. Otherwise the observation is added and the question stays
    // open.
    return {
      ...visita,
      observacoes: [...(visita.observacoes ?? []), { texto: texto.trim(), fotoUrl: null, fotos: caminhos, em }],
      ...((respondendo || visita.ocorrencia) && { ocorrencia: { resposta: 'sim', em } }),
    }
  },
  dizer: chegou =>
    chegou
      ? 'Ocorrência registrada — a central já está vendo.'
      : 'Ocorrência guardada no aparelho — sobe quando o sinal voltar.',
  falha: motivo => `A ocorrência não foi registrada: ${motivo}.`,
})

export const houveOcorrencia = (parada: ParadaDaRota, resposta: 'sim' | 'nao'): Passo => ({
  parada,
  oQue: 'ocorrencia',
  rotulo: 'a resposta sobre a ocorrência',
  // Replaces the whole answer with a new hour and leaves the observations as they are, even for
  // 'nao'.
  mudar: visita => ({ ...visita, ocorrencia: { resposta, em: agoraEmISO() } }),
  dizer: () => (resposta === 'nao' ? 'Registrado: sem ocorrência no posto.' : 'Registrado: as ocorrências são estas.'),
})

/**
 * The hour in resumoEm survives only if the visit already had both a text and an hour: 'Tudo em
 * ordem' changed to 'Tudo em ordem.' keeps it. A first text takes the current hour, and a blank
 * one gives null. The hour in resumoMudadoEm moves in all three cases.
 */
export const resumoEscrito = (parada: ParadaDaRota, resumo: string): Passo => ({
  parada,
  oQue: 'resumo',
  rotulo: 'o resumo da visita',
  // Acertar uma palavra depois não muda a hora em que a visita se completou.
  mudar: visita => ({
    ...visita,
    resumo: resumo.trim(),
    resumoMudadoEm: agoraEmISO(),
    resumoEm: resumo.trim() ? (visita.resumo?.trim() && visita.resumoEm) || agoraEmISO() : null,
  }),
  dizer: chegou => (chegou ? 'Resumo guardado.' : 'Resumo guardado no aparelho — sobe quando o sinal voltar.'),
})

export const assinaturaColhida = (
  parada: ParadaDaRota,
  { nome, cargo, desenho }: { nome: string; cargo: string; desenho: string },
): Passo => ({
  parada,
  oQue: 'assinatura',
  rotulo: 'a assinatura do responsável',
  fotos: [desenho],
  // The drawing is the only image of this step, so its path is the first of caminhos. A blank
  // cargo is stored as null.
  mudar: (visita, [dataUrl = '']) => ({
    ...visita,
    assinaturaResponsavel: { nome: nome.trim(), cargo: cargo.trim() || null, dataUrl, em: agoraEmISO() },
  }),
  dizer: chegou =>
    chegou
      ? `Assinatura de ${primeiroNome(nome)} registrada.`
      : 'Assinatura guardada no aparelho (sem internet) — sobe quando o sinal voltar.',
})
