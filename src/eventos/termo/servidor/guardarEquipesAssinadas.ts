import type { Banco } from '@nuvem/servidor/banco'
import { emFatias } from '@/data/trabalho/emFatias'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import { chegouDepoisDe } from '../../quandoChegou'
import type { DesenhoDaAssinatura, Evento } from '../../tipos'
import { equipeNoTermo } from '../dadosDoTermo'
import { protocoloDeIntegridade } from '../protocoloDeIntegridade'
import { caminhoDoDesenho } from './termoNaMesa'

/**
 * A equipe dos termos que se assinaram antes de ela se guardar. O protocolo assinado diz se a de agora ainda é a que a casa leu; a
 * que já mudou não há como saber.
 */
export async function guardarEquipesAssinadas(banco: Banco, sinal?: AbortSignal): Promise<void> {
  for (const { id: ambiente } of await banco.buscar('orgs'))
    for await (const pagina of banco.paginas<Evento>(`orgs/${ambiente}/eventos`))
      await emFatias(
        pagina.flatMap(({ id, data, assinaturaLocal }) => (assinaturaLocal ? { id, data, assinaturaLocal } : [])),
        ({ assinaturaLocal: { em, hash }, ...evento }) =>
          banco.transacao(async t => {
            const caminho = caminhoDoDesenho(ambiente, evento.id, 'casa', em)
            const desenho = await t.ler<DesenhoDaAssinatura>(caminho)
            if (!desenho || desenho.equipe) return
            const lidas = (await lerPresencas(t, ambiente, evento.id)).filter(p => !chegouDepoisDe(p, em))
            if (protocoloDeIntegridade(evento, lidas) === hash) t.atualizar(caminho, { equipe: equipeNoTermo(lidas) })
          }),
        { sinal, semPressa: true },
      )
}
