import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { type ComPassado, naData, tudoOQueValeu } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { quemRecebe } from '../formulario/montarOrdem'
import { lerOrdem } from '../leituraDaOrdem'
import type { OrdemServico, SituacaoDaOrdem } from '../ordemDeServico'

/** Da que já se começou foi o cliente de então que a pediu, e é ele que a aceita. */
const POR_COMECAR: readonly SituacaoDaOrdem[] = ['aberta', 'agendada']

type ComOPassado = Posto & ComPassado

/**
 * O posto que passa a outro cliente leva as ordens por começar: com o nome do de antes, iriam a assinar ao de agora. A que se
 * repete nasce igual à anterior, que pode ser de antes disso.
 */
export default gatilho<ComOPassado | OrdemServico>({
  colecao: ['postos', 'ordens_servico'],
  quando: ({ colecao, antes, depois }) =>
    colecao === 'postos'
      ? !!antes && !!depois && antes.clienteId !== depois.clienteId
      : !antes && !!depois && 'origem' in depois && depois.origem === 'recorrente',
  executar: ({ ambiente, colecao, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const postoId = colecao === 'postos' ? id : (depois as OrdemServico).postoId
      const posto = postoId ? await t.ler<ComOPassado>(`${raiz}/postos/${postoId}`) : null
      if (!posto?.clienteId) return
      const { clienteId } = posto
      const tiveram = tudoOQueValeu(posto, 'clienteId')
      // Corrigido ou desfeito, o posto esquece quem nunca o teve, e a esse nem as que já se começaram pertencem.
      const porEngano = colecao === 'postos' ? tudoOQueValeu(antes as ComOPassado, 'clienteId') : []
      const ordens = await t.buscar<OrdemServico>(`${raiz}/ordens_servico`, { filtros: [['ativa', '==', true]] })
      const vao = ordens
        .map(lerOrdem)
        .filter(
          ordem =>
            ordem.postoId === postoId &&
            ordem.clienteId !== clienteId &&
            (tiveram.includes(ordem.clienteId)
              ? POR_COMECAR.includes(ordem.situacao)
              : porEngano.includes(ordem.clienteId)),
        )
      if (!vao.length) return
      const cliente = await t.ler<Cliente>(`${raiz}/clientes/${clienteId}`)
      const guardado = posto.contratoId ? await t.ler<Contrato>(`${raiz}/contratos/${posto.contratoId}`) : null
      const doPosto = guardado && naData(guardado, hoje())
      // O posto pode ainda citar o contrato do cliente de antes.
      const contrato = doPosto?.clienteId === clienteId ? doPosto : null
      for (const { id: ordem, clienteNome, empresaId, historico } of vao)
        t.atualizar(`${raiz}/ordens_servico/${ordem}`, {
          clienteId,
          clienteNome: cliente?.nome ?? '',
          contato: quemRecebe(clienteId, guardado, cliente),
          contratoId: (contrato && posto.contratoId) || '',
          contratoNumero: contrato?.numero ?? '',
          empresaId: contrato?.empresaId || empresaId,
          historico: [
            ...historico,
            {
              em: agoraEmISO(),
              porUid: '',
              por: 'Sistema',
              acao: 'O posto passou a outro cliente',
              texto: `A ordem era de ${clienteNome || 'outro cliente'}.`,
            },
          ],
        } satisfies Partial<OrdemServico>)
    }),
})
