import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { conferirQuemPaga } from '@/noites/remessas/servidor/remessaNaMesa'
import type { PresencaDeEvento, RemessaDeEvento } from '@/noites/tipos'
import { veValores } from '@/sessao/permissoes/direitos'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { type ArquivoDaNoite, caminhoDoArquivoDaNoite } from './arquivoDaNoite'

/** O mesmo arquivo, enquanto subi-lo não pagar nada duas vezes. */
export default funcao({
  entrada: z.object({ remessaId: z.string().regex(/^[^/]{1,128}$/) }),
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
      for (const eventoId of new Set(presencas.map(p => p.eventoId))) await lerNoiteDaPessoa(t, ator, eventoId)
      const esperam = presencas.filter(p => p.pagamento === 'em_remessa' && p.remessaId === remessaId)
      if (remessa.status !== 'gerada' || esperam.length < remessa.presencaIds.length)
        throw recusa('Alguma diária deste arquivo já foi paga ou saiu da remessa: ele a pagaria de novo.')
      if (arquivo.dataPagamento < hoje()) throw recusa('O dia do pagamento deste arquivo já passou.')
      return { conteudo: arquivo.conteudo, nomeArquivo: arquivo.nomeArquivo }
    }),
})
