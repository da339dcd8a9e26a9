import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import type { AvisoDaEquipe } from '../telefone/AlarmeDaCentral'
import type { MensagemDeCampo } from './tipos'

export const TEXTO_DO_ALARME = 'ATENÇÃO: entre em contato com a central IMEDIATAMENTE.'

/** Com quem a central fala: o uid diz também qual é a conversa. */
interface Destino {
  para: string
  /** Quem está na central. */
  de: string | null | undefined
}

const novaMensagem = (
  dados: Omit<MensagemDeCampo, 'id' | 'em' | 'lidaEm' | 'autenticacao' | 'confiancaFacial'>,
): ItemDoLote<'mensagens'> => ({
  name: 'mensagens',
  id: novoDocumento('mensagens').id,
  data: { ...dados, autenticacao: null, confiancaFacial: null, em: agoraEmISO(), lidaEm: null },
  criar: true,
  semLog: true,
})

/** A conversa e o aviso que toma a tela do telefone entram juntos: um sem o outro não diria o que houve. */
function mandar({ para, de }: Destino, texto: string, alarme: boolean): Promise<void> {
  const deNome = de || 'Central'
  const aviso = { texto, de: deNome, criadoEm: agoraEmISO(), lidoEm: null, alarme } satisfies Omit<AvisoDaEquipe, 'id'>
  return gravarEmLote([
    novaMensagem({
      threadUid: para,
      texto: alarme ? `🚨 ALARME: ${texto}` : texto,
      origem: 'central',
      deNome,
      comAviso: true,
    }),
    // Inteiro: do aviso anterior não pode sobrar nada, nem o aparelho a que ele se limitava.
    { name: 'equipe_avisos', id: para, data: aviso, substituir: true, semLog: true },
  ])
}

export const mandarAlarme = (destino: Destino, texto: string): Promise<void> =>
  mandar(destino, texto.trim() || TEXTO_DO_ALARME, true)

export const mandarAviso = (destino: Destino, texto: string): Promise<void> => mandar(destino, texto.trim(), false)

const escreverDo =
  (origem: MensagemDeCampo['origem']) =>
  (uid: string, nome: string, texto: string): Promise<void> =>
    gravarEmLote([novaMensagem({ threadUid: uid, texto: texto.trim(), origem, deNome: nome })])

/** O que a pessoa na rua escreve à central, na conversa dela. */
export const responderACentral = escreverDo('campo')

/** O que a central escreve na conversa de uma pessoa, sem lhe tomar a tela do telefone. */
export const responderAPessoa = escreverDo('central')

/** Quem lê marca o que o outro lado escreveu. */
export const marcarLidas = (mensagens: readonly MensagemDeCampo[], quemLe: MensagemDeCampo['origem']): Promise<void> =>
  gravarEmLote(
    mensagens
      .filter(({ origem, lidaEm }) => origem !== quemLe && !lidaEm)
      .map(
        ({ id }): ItemDoLote<'mensagens'> => ({
          name: 'mensagens',
          id,
          data: { lidaEm: agoraEmISO() },
          atualizar: true,
          semLog: true,
        }),
      ),
  )
