/*
 * Takes a document out of the trash and marks its exclusion record as restored, so the record
 * stays as a trace instead of being deleted.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { estaNaLixeira } from '../../envelope/guarda'
import { acaoDaAssinatura } from '../acao'
import { recusarSegundoEspelho } from '../criarDocumento'
import { naMesa } from '../naMesa'

export default acaoDaAssinatura({
  entrada: z.object({}),
  quem: ator => temPapel(ator, 'Admin'),
  naLixeira: true,
  async executar(_, { contexto: { banco }, ambiente, envelope, autor }) {
    await naMesa(banco, ambiente, envelope.id, async ({ envelope: atual, agora, anotar, t }) => {
      if (!estaNaLixeira(atual)) throw recusa('Este documento não está na lixeira.')
      // This may refuse, so it comes before the first change.
      await recusarSegundoEspelho(t, ambiente, atual)
      // The record is found through `lixeira.exclusaoId`, so it has to be updated before `lixeira`
      // is cleared below.
      if (atual.lixeira)
        t.atualizar(`orgs/${ambiente}/assinaturas_exclusoes/${atual.lixeira.exclusaoId}`, {
          estado: 'restaurado',
          restauradoEm: agora,
          restauradoPorNome: autor.nome,
        })
      atual.naLixeira = false
      atual.lixeira = null
      anotar({ tipo: 'restaurado', autor })
    })
    return { mensagem: 'O documento voltou para onde estava.' }
  },
})
