/*
 * Turns damage found in an inspection into a maintenance record, after asking the person.
 * `podeRodar` picks the wording of the question and also goes into the notice, so what is asked
 * and what is saved follow the same choice.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { addItem } from '@/data/gravacao/itens'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { avisoDaAvariaNova, montarAvisoDeDefeito } from '../consertar/manutencao'
import { type AvariaComparada, rotuloDoTipoDeVistoria } from '../regras/vistoria'
import type { PessoaDaFrota, Vistoria } from '../tipos'

const PERGUNTAS = {
  roda: {
    titulo: 'Anotar a avaria como defeito?',
    tom: 'atencao',
    aviso: 'O carro continua rodando; o defeito aparece para quem for retirá-lo e na aba Manutenção.',
    confirmar: 'Anotar o defeito',
    feito: 'Defeito anotado — aparece na próxima retirada e na aba Manutenção.',
  },
  oficina: {
    titulo: 'Mandar o carro para a oficina?',
    tom: 'perigo',
    aviso: 'O carro fica BLOQUEADO para retirada até alguém dar a baixa da manutenção.',
    confirmar: 'Mandar para a oficina',
    feito: 'Manutenção aberta — o carro está bloqueado até a baixa.',
  },
} as const

/** Responde o que dizer, ou nulo quando a pessoa desistiu. */
export async function abrirManutencaoDaAvaria(
  vistoria: Vistoria,
  novas: readonly AvariaComparada[],
  podeRodar: boolean,
  autor: PessoaDaFrota,
): Promise<string | null> {
  const aviso = avisoDaAvariaNova(vistoria, novas, podeRodar)
  // `feito` is taken out before the rest is spread into the dialog, because it is the sentence
  // returned after saving.
  const { feito, ...pergunta } = PERGUNTAS[podeRodar ? 'roda' : 'oficina']
  const aceitou = await pedirConfirmacao({
    ...pergunta,
    mensagem: aviso.descricao,
    detalhes: [
      { rotulo: 'Carro', valor: vistoria.placa },
      { rotulo: 'Vistoria', valor: `${rotuloDoTipoDeVistoria[vistoria.tipo]} de ${dataHoraBr(vistoria.em)}` },
    ],
  })
  // Giving up leaves before any write, so null means nothing was recorded.
  if (!aceitou) return null
  // Awaited so the success sentence is returned only once the write resolves; a failure rejects to
  // the caller. `partes` comes after the spread and wins over a key of the same name.
  await addItem('frota_manutencoes', {
    ...montarAvisoDeDefeito(aviso, autor, agoraEmISO()),
    partes: novas.map(({ parte }) => parte),
  })
  return feito
}
