/*
 * Finds envelopes waiting for someone who should sign for the company but can no longer enter the
 * system, warns those who follow them, and records it in semAcesso. A first pass sorts the
 * envelopes into those that need a notice and those that only need a mark removed. Notices go out
 * by group, and the marks are written last, so an envelope whose notice should be retried stays
 * unmarked and is found again on the next run.
 */
import type { Registro } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { podeIrMaisTarde } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista } from '@/data/texto/basico'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { estaNaLixeira } from '../envelope/guarda'
import { assinaPelaEmpresa, faltaResponder, linkDoEnvelope, nomeDe, tituloDo } from '../envelope/situacao'
import type { Envelope, Signatario } from '../tipos'
import { cartaDosParados } from './cartas'
import { naMesa } from './naMesa'
import { quemAcompanha } from './quemAcompanha'

const faltamPelaEmpresa = (envelope: Envelope): Signatario[] => faltaResponder(envelope).filter(assinaPelaEmpresa)

/** Documentos do mesmo remetente e das mesmas empresas: quem acompanha um acompanha os outros. Falso, tenta-se mais tarde. */
async function avisarDosParados(
  meios: Meios,
  ambiente: string,
  envelopes: readonly Registro<Envelope>[],
  saiu: (pessoa: Signatario) => boolean,
): Promise<boolean> {
  const { enderecoPublico } = meios.ajustes
  const parados = envelopes.map(envelope => ({
    titulo: tituloDo(envelope),
    espera: emLista(faltamPelaEmpresa(envelope).filter(saiu).map(nomeDe)),
    link: enderecoPublico ? `${enderecoPublico}${linkDoEnvelope(envelope.id)}` : null,
  }))
  // The cast relies on the caller never passing an empty list. The first envelope stands for the
  // group in the origin, the reason and the choice of recipients.
  const [{ id }] = envelopes as [Registro<Envelope>]
  // The key is a digest of the ids and of the letter's contents, so the same group with the same
  // contents gives the same key, and a change in either gives another.
  const desfecho = await enviarAviso(meios, {
    ambiente,
    aviso: 'assinaturas.recusa',
    chave: `assinatura:parados:${resumoDe(JSON.stringify([envelopes.map(({ id }) => id), parados]))}`,
    motivo: `assinatura:${id}`,
    origem: { colecao: 'assinaturas', id },
    para: await quemAcompanha(meios, ambiente, envelopes[0]!),
    carta: cartaDosParados(parados),
  })
  // False only when the sending failed for a reason that may pass. A failure that can't be retried
  // counts as settled, and the envelopes get marked.
  return desfecho.ok || !podeIrMaisTarde(desfecho.motivo)
}

/**
 * Quem assinaria pela empresa perdeu o acesso, e o documento esperaria por ele sem que ninguém soubesse. Avisa-se uma vez;
 * se o acesso volta, a marca sai.
 */
export async function marcarSemQuemAssine(
  meios: Meios,
  ambiente: string,
  emCurso: AsyncIterable<Registro<Envelope>[]>,
): Promise<void> {
  const { banco } = meios
  // Remembers, by usuarioId, whether the account is active, so each user is read once however many
  // envelopes wait for them. saiu and voltou compare with exactly false and true, so a user who
  // was never looked up matches neither.
  const entra = new Map<string, boolean>()
  const saiu = ({ usuarioId, semAcesso }: Signatario) => !semAcesso && entra.get(usuarioId!) === false
  const voltou = ({ usuarioId, semAcesso }: Signatario) => !!semAcesso && entra.get(usuarioId!) === true
  const parados: Registro<Envelope>[] = []
  const porMarcar: Registro<Envelope>[] = []
  for await (const envelopes of emCurso)
    for (const envelope of envelopes) {
      if (estaNaLixeira(envelope)) continue
      const faltam = faltamPelaEmpresa(envelope)
      for (const { usuarioId } of faltam)
        if (!entra.has(usuarioId!))
          entra.set(
            usuarioId!,
            usuarioAtivo(await banco.ler<PerfilDeUsuario>(`orgs/${ambiente}/usuarios/${usuarioId}`)),
          )
      // An envelope with one person who left and another who came back goes only to parados; the
      // last step updates both marks.
      if (faltam.some(saiu)) parados.push(envelope)
      else if (faltam.some(voltou)) porMarcar.push(envelope)
    }
  // The order inside empresas matters here: ["a", "b"] and ["b", "a"] would make two groups.
  const daMesmaCarta = ({ criadoPorUid, empresas }: Envelope) => JSON.stringify([criadoPorUid, empresas])
  for (const envelopes of agruparPor(parados, daMesmaCarta).values())
    if (await avisarDosParados(meios, ambiente, envelopes, saiu)) porMarcar.push(...envelopes)
  for (const { id } of porMarcar)
    await naMesa(banco, ambiente, id, ({ envelope }) => {
      // The people still to answer are worked out again from the envelope naMesa hands over, so
      // someone no longer pending is left alone. Once semAcesso is true, saiu no longer matches
      // that person, and the next run sends no second notice for them.
      for (const pessoa of faltamPelaEmpresa(envelope))
        if (saiu(pessoa)) pessoa.semAcesso = true
        else if (voltou(pessoa)) delete pessoa.semAcesso
    })
}
