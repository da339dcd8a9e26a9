/*
 * Records a signed release of documents for one crew member of a mission. The form is checked
 * first, without the database; then one transaction loads the mission, finds the person in its
 * crew, works out which of their pending items can be released and writes the new list of
 * releases. Each check refuses by throwing, so nothing is written unless all of them pass.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { justificativaValida } from '@/data/texto/justificativa'
import { faltasDaLiberacao, lancarDocumentoAte, termoDeLiberacao, VERSAO_DOS_TERMOS } from '../liberacoes'
import { diaDaMissao, pendenciasDaPessoa } from '../pendencias'
import type { LiberacaoDaEscolta } from '../tipos'
import { abrirEscolta, mudarEscolta } from './abrirEscolta'
import { acaoDaEscolta } from './acao'
import { contextoDaEscolta } from './contextoDaEscolta'

/** Alguém do escritório conferiu em mãos o documento que ainda não está na ficha, e assina por isso. */
export default acaoDaEscolta({
  entrada: z.object({
    escoltaId: umId,
    funcionarioId: umId,
    chaves: z.array(z.enum(['cnv', 'curso'])).max(2),
    justificativa: z.string().trim().max(1000),
    assinaturaPng: z.string().max(200_000),
    assumo: z.boolean(),
  }),
  async executar({ escoltaId, funcionarioId, chaves, justificativa, assinaturaPng, assumo }, { banco, ator }) {
    const justificativaBasta = justificativaValida(justificativa)
    // Only the first fault is reported; with none, index 0 is undefined and the request goes on.
    recusarSe(faltasDaLiberacao({ chaves, justificativaBasta, assinaturaPng, assumo })[0])
    await banco.transacao(async t => {
      const escolta = await abrirEscolta(t, ator, escoltaId, 'central')
      recusarSe(escolta.status !== 'planejada' && 'A missão já saiu: não há mais o que liberar.')
      const tripulante = escolta.equipe.find(dele => dele.funcionarioId === funcionarioId)
      if (!tripulante) throw recusa('Salve a missão com esta pessoa na equipe antes de a liberar.')
      const { pessoas } = await contextoDaEscolta(t, ator.orgId, escolta)
      // Pending items are worked out for the day of the mission, not for today.
      const liberaveis = pendenciasDaPessoa(pessoas.get(funcionarioId), diaDaMissao(escolta))
        .filter(({ liberavel }) => liberavel)
        .map(({ chave }) => chave)
      recusarSe(
        chaves.some(chave => !liberaveis.includes(chave)) &&
          'Só se libera o documento que não está na ficha: o vencido precisa ser renovado.',
      )
      const liberacao: LiberacaoDaEscolta = {
        funcionarioId,
        nome: tripulante.nome,
        chaves,
        porUid: ator.uid,
        porNome: ator.nome,
        em: agoraEmISO(),
        justificativa,
        assinaturaPng,
        versaoDoTermo: VERSAO_DOS_TERMOS,
        termo: termoDeLiberacao(tripulante.nome, chaves, escolta.codigo),
        lancarAte: lancarDocumentoAte(hoje()),
      }
      // A do outro documento dela continua a valer.
      const outras = escolta.liberacoes.filter(
        outra => outra.funcionarioId !== funcionarioId || outra.chaves.some(chave => !chaves.includes(chave)),
      )
      // This person's earlier releases survive only if they name a key the new one lacks: a new
      // ['cnv'] replaces an old ['cnv'] but keeps an old ['curso'] or ['cnv', 'curso'].
      const mudancas = { liberacoes: [...outras, liberacao] }
      mudarEscolta(t, ator, escolta, mudancas)
    })
    return {}
  },
})
