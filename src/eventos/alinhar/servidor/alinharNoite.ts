import type { NoiteNaMesa } from '../../noite/servidor/noiteNaMesa'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { type AjusteDeDiaria, comAjustes, diariasParaAlinhar } from '../alinharDiarias'

/** Alinha as diárias de uma noite, peça-o quem cuida dela ou quem paga; responde as que mudaram, e todas como ficam. */
export function alinharNoite({ t, ator, agora, evento, presencas }: NoiteNaMesa): {
  ajustes: AjusteDeDiaria[]
  presencas: PresencaDeEvento[]
} {
  const ajustes = diariasParaAlinhar(evento, presencas)
  for (const { presenca, de, para } of ajustes)
    mudarPresenca(t, ator, presenca, {
      diariaCentavos: para,
      diariaOrigem: 'vaga',
      diariaAlinhadaDe: de,
      diariaAlinhadaPor: ator.nome || ator.email || 'financeiro',
      diariaAlinhadaEm: agora,
    })
  return { ajustes, presencas: comAjustes(presencas, ajustes) }
}
