import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { TotalPorAceitar } from '../servidor/quemMudouDeEmpresa'

/** Quem não vê toda a conta aceita o total do servidor, e pede outra vez com ele. Nulo: a pessoa voltou. */
export const aceitandoOTotal = <V, R>(visto: V, fechar: (visto: V) => Promise<R>): Promise<R | null> =>
  fechar(visto).catch(async erro => {
    const porAceitar: TotalPorAceitar<V> | undefined = erro?.details?.porAceitar
    if (!porAceitar) throw erro
    const aceitou = await pedirConfirmacao({
      titulo: 'Alguém mudou de empresa',
      tom: 'atencao',
      mensagem: 'Parte da conta está na outra empresa, que o seu acesso não mostra.',
      detalhes: [{ rotulo: 'Total certo', valor: porAceitar.texto }],
      confirmar: 'Fechar com este total',
      cancelar: 'Voltar',
    })
    return aceitou ? aceitandoOTotal(porAceitar.visto, fechar) : null
  })
