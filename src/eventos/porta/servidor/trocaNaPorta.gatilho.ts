/*
 * Applies a new door substitution to the event's team, in one transaction. It first resolves
 * merged records, then judges the authorizer, the presence of the replaced person and the free
 * seat. What needs checking is written on the substitution and on the presence, and the team
 * changes only if there is a seat.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { AUTORIZADORES, type AutorizadoresDaTroca, autorizaTrocas } from '../../autorizadores'
import { mudarEquipe } from '../../escalar/mudancasNaEquipe'
import { temLugarParaATroca, trocaDecidida } from '../../escalar/trocaNaPorta'
import { guardarNoite, lerNoite } from '../../noite/servidor/noiteNaMesa'
import { lerFichaQueFicou } from '../../prestadores/servidor/lerFichaQueFicou'
import { porFuncaoNaFicha } from '../../prestadores/servidor/porFuncaoNaFicha'
import { idDaPresenca, type TrocaNaPorta } from '../../tiposDaNoite'
import { conferidaPelaTroca, conferirTroca, naPresenca } from '../chegouDepois'

/**
 * Quem entrou pela porta no lugar de outro, ou numa vaga aberta, passa a ser da equipe. A troca de um tablet sem rede pode achar
 * o lugar ocupado: a pessoa trabalhou assim mesmo, e a presença dela diz o que conferir.
 */
export default gatilho<TrocaNaPorta>({
  colecao: 'eventos_trocas',
  quando: ({ antes, depois }) => !antes && !!depois,
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const daPorta = await t.ler<TrocaNaPorta>(`${raiz}/eventos_trocas/${id}`)
      const evento = daPorta && (await lerNoite(t, ambiente, daPorta.eventoId))
      if (!evento) return
      const pessoa = await lerFichaQueFicou(t, raiz, daPorta.prestadorId)
      const deQuemFicou = pessoa &&
        pessoa.id !== daPorta.prestadorId && { prestadorId: pessoa.id, prestadorNome: pessoa.nome }
      const troca = { ...daPorta, ...deQuemFicou }
      // Leaves before any write when the event already holds a decision on this substitution, so a
      // repeated run does not apply it twice.
      if (trocaDecidida(evento, troca)) return
      const { substituidoId, autorizacao } = troca
      const ler = <T>(colecao: string, de: string) => t.ler<T>(`${raiz}/${colecao}/${de}`)
      const { nome, autorizadorId } = autorizacao
      const autoriza =
        !autorizadorId ||
        autorizaTrocas(
          autorizadorId,
          await ler<Prestador>('prestadores', autorizadorId),
          await ler<AutorizadoresDaTroca>('eventos_autorizadores_troca', AUTORIZADORES),
        )
      const presencaDe = (quem: string) => `${raiz}/eventos_presencas/${idDaPresenca(evento.id, quem)}` as const
      // If the replaced person turned up after all, the seat is theirs, and temLugar is false
      // whatever the team says.
      const faltouVeio = !!substituidoId && !!(await t.ler(presencaDe(substituidoId)))
      const temLugar = !faltouVeio && temLugarParaATroca(evento, troca)
      const paraConferir = conferirTroca(evento, troca, { ficha: pessoa, autoriza, temLugar, faltouVeio })
      if (paraConferir.length || deQuemFicou) {
        const conferida = { ...deQuemFicou, paraConferir, ...(!temLugar && { semLugar: true as const }) }
        t.atualizar(`${raiz}/eventos_trocas/${id}`, conferida)
        // The presence keeps the id the door gave it, so the path uses the original prestadorId
        // even after a merge. If it does not exist yet, the trigger on eventos_presencas will find
        // this substitution and add the notes when it arrives.
        const presenca = presencaDe(daPorta.prestadorId)
        if (await t.ler(presenca))
          t.atualizar(presenca, naPresenca(conferidaPelaTroca(evento, { ...troca, ...conferida })))
      }
      // Only a missing seat stops the change. A failed authorization does not: it is handed to
      // conferirTroca above, and the team still changes.
      if (!temLugar) return

      const autor = { por: nome, porId: autorizadorId, onde: 'aplicativo' as const }
      const feita = mudarEquipe(evento, { acao: 'substituir', troca }, { autor, agora: troca.em, pessoa })
      // Getting the same event object back means nothing changed, so no history is added and
      // nothing is saved.
      if (!feita.ok || feita.evento === evento) return
      const campoHistorico = [...(evento.campoHistorico ?? []), ...feita.entradas]
      guardarNoite(t, ambiente, { ...feita.evento, campoHistorico })
      porFuncaoNaFicha(t, ambiente, pessoa, troca.funcao)
    }),
})
