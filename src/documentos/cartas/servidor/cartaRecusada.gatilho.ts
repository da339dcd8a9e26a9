import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Envelope } from '@/assinaturas/tipos'
import type { CartaDeApresentacao } from '../../tipos'
import { fimDoEnvio } from '../fimDoEnvio'

/** A pessoa de que a carta fala; vazio, se o documento não é uma carta. */
const apresentada = ({ origem }: Envelope): string =>
  (origem?.tipo === 'papel' && origem.relatorio === 'carta-apresentacao' && origem.funcionarioId) || ''

/** O cliente recusou a carta, ou o envio se cancelou: sem isto, ela ficaria para sempre à espera de uma assinatura. */
export default gatilho<Envelope>({
  colecao: 'assinaturas',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && !!apresentada(depois) && fimDoEnvio(antes) !== fimDoEnvio(depois),
  executar: ({ ambiente, id, depois }, { banco }) =>
    banco.transacao(async t => {
      const cartas = `orgs/${ambiente}/cartas_apresentacao`
      const envelope = await t.ler<Envelope>(`orgs/${ambiente}/assinaturas/${id}`)
      const daPessoa = await t.buscar<CartaDeApresentacao>(cartas, {
        filtros: [['funcionarioId', '==', apresentada(depois!)]],
      })
      const carta = daPessoa.find(({ assinatura }) => assinatura?.envelopeId === id)
      if (carta && envelope) t.atualizar(`${cartas}/${carta.id}`, { 'assinatura.fim': fimDoEnvio(envelope) })
    }),
})
