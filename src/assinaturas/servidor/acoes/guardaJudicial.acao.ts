/*
 * Turns a legal hold on or off, for this document alone or for a person. Without `signatarioId`
 * the hold is written on the envelope; with it, it is a record in the holds collection, carrying
 * the keys by which that person's other documents are found. It also works on a document in the
 * trash.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { soOAlcance } from '@/sessao/permissoes/limites'
import { chavesDaPessoa, guardasEmNomeDe, MOTIVO_DA_GUARDA } from '../../envelope/guarda'
import type { GuardaDaPessoa } from '../../tipos'
import { acaoDaAssinatura } from '../acao'
import { naMesa } from '../naMesa'
import { umIdLocal } from '../pedido'
import { colecaoDasGuardas } from './guardas'

export default acaoDaAssinatura({
  entrada: z.object({
    ligar: z.boolean(),
    motivo: z.string().trim().max(MOTIVO_DA_GUARDA.maximo).nullable(),
    signatarioId: umIdLocal.optional(),
  }),
  quem: ator => temPapel(ator, 'Admin'),
  naLixeira: true,
  async executar({ ligar, motivo, signatarioId }, { contexto, ambiente, envelope, autor }) {
    // Only turning on demands a reason; a null one counts as length 0.
    if (ligar && (motivo ?? '').length < MOTIVO_DA_GUARDA.minimo)
      throw recusa('Escreva o processo ou o motivo da guarda.')
    const colecao = colecaoDasGuardas(ambiente)
    await naMesa(contexto.banco, ambiente, envelope.id, async ({ envelope: atual, agora, anotar, signatario, t }) => {
      const alcance = signatarioId ? 'pessoa' : 'documento'
      anotar({ tipo: 'guarda_judicial', signatarioId, autor, dados: { ligada: ligar, alcance, motivo } })
      if (!signatarioId) {
        // Turning off keeps the object, with `ligadaEm` null and the name and reason of this
        // request.
        atual.guardaJudicial = { ligadaEm: ligar ? agora : null, porNome: autor.nome, motivo }
        return
      }
      const pessoa = signatario(signatarioId)
      const chaves = chavesDaPessoa(pessoa)
      // A hold without keys would match no document, so it is refused rather than stored.
      if (!chaves.length)
        throw recusa(`${pessoa.nome} não tem ficha, CPF nem contato por onde achar os outros documentos.`)
      const ativas = await t.buscar<GuardaDaPessoa>(colecao, { filtros: [['ativa', '==', true]] })
      // A que outra empresa ligou segura tudo na mesma, mas é ela que a desliga: esta precisa da sua.
      const alcancadas = soOAlcance(contexto.ator)('assinaturas_guardas', ativas)
      const { ligada, desligam } = guardasEmNomeDe(pessoa, alcancadas)
      // Turning off may close several records, each kept with who closed it and when. Turning on
      // creates nothing if `ligada` already found a hold for this person.
      if (!ligar)
        for (const { id } of desligam)
          t.atualizar(`${colecao}/${id}`, { ativa: false, desligadaEm: agora, desligadaPorNome: autor.nome })
      else if (!ligada)
        t.criar(`${colecao}/${novoId()}`, {
          ativa: true,
          chaves,
          nome: pessoa.nome,
          motivo,
          ligadaEm: agora,
          ligadaPorNome: autor.nome,
          empresas: atual.empresas ?? [''],
        } satisfies Omit<GuardaDaPessoa, 'id'>)
    })
    return { ok: true }
  },
})
