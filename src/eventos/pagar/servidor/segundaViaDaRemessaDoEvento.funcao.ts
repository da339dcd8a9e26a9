/*
 * Returns the stored content and name of a remittance's bank file for a second download, without
 * writing anything itself. Everything runs in one transaction: the remittance and its file are
 * loaded first, then the caller, the nights, the presences, the Pix keys and the payment day are
 * checked in turn. The first check that fails ends the call with a refusal in words the user can
 * act on.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'
import { veValores } from '@/sessao/permissoes/direitos'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { conferirQuemPaga } from '../../remessas/servidor/remessaNaMesa'
import type { PresencaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import { type ArquivoDaNoite, caminhoDoArquivoDaNoite } from './arquivoDaNoite'

const CANCELE_E_GERE = 'Se este arquivo não foi ao banco, cancele a remessa e gere outra.'

/** O mesmo arquivo, enquanto subi-lo não pagar nada duas vezes, a uma chave que já se trocou, nem por uma noite cancelada. */
export default funcao({
  entrada: z.object({ remessaId: umId }),
  quem: veValores,
  executar: ({ remessaId }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const raiz = `orgs/${ator.orgId}`
      const remessa = await t.ler<RemessaDeEvento>(`${raiz}/eventos_remessas/${remessaId}`)
      const arquivo = await t.ler<ArquivoDaNoite>(caminhoDoArquivoDaNoite(ator.orgId, remessaId))
      if (!remessa || !arquivo) throw recusa('Este arquivo não está guardado.')
      await conferirQuemPaga(t, contexto, remessa.cnpjPagador)
      const presencas = await t.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
        filtros: [[CAMPO_ID, 'in', remessa.presencaIds]],
      })
      // The Set makes each night get read once, however many presences of the file belong to it.
      for (const eventoId of new Set(presencas.map(p => p.eventoId))) {
        const { status, localNome } = await lerNoiteDaPessoa(t, ator, eventoId)
        recusarSe(status === 'Cancelado' && `${localNome}: o evento foi cancelado. ${CANCELE_E_GERE}`)
      }
      const esperam = presencas.filter(p => p.pagamento === 'em_remessa' && p.remessaId === remessaId)
      // Comparing counts also catches a presence that no longer exists: with 3 ids in the
      // remittance and 2 still waiting in it, 2 < 3 refuses the whole file.
      if (remessa.status !== 'gerada' || esperam.length < remessa.presencaIds.length)
        throw recusa('Alguma diária deste arquivo já foi paga ou saiu da remessa: ele a pagaria de novo.')
      const fichas = await t.buscar<Prestador>(`${raiz}/prestadores`, {
        filtros: [[CAMPO_ID, 'in', [...new Set(presencas.map(p => p.prestadorId))]]],
      })
      // With no chavesPix the set is empty, so the first record found counts as changed and the
      // file is refused.
      const sairam = new Set(Object.values(remessa.chavesPix ?? {}))
      const trocou = fichas.find(({ pixChave, pixTipo }) => !sairam.has(normalizarChaveDaRemessa(pixChave, pixTipo)))
      if (trocou) throw recusa(`A chave Pix de ${trocou.nome} já não é a deste arquivo. ${CANCELE_E_GERE}`)
      // The comparison is strict, so a file due today still goes out.
      if (arquivo.dataPagamento < hoje()) throw recusa('O dia do pagamento deste arquivo já passou.')
      return { conteudo: arquivo.conteudo, nomeArquivo: arquivo.nomeArquivo }
    }),
})
