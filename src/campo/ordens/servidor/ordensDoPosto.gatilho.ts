import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { type ComPassado, naData, tudoOQueValeu } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { planoDoContrato } from '../../plano/planoOperacional'
import { quemRecebe } from '../formulario/montarOrdem'
import type { OrdemServico, SituacaoDaOrdem } from '../ordemDeServico'

/** Da que já se começou foi o cliente de então que a pediu, e é ele que a aceita. */
const POR_COMECAR: readonly SituacaoDaOrdem[] = ['aberta', 'agendada']

/**
 * O posto que passa a outro cliente leva as ordens por começar: com o nome do de antes, iriam a assinar ao de agora. A que se
 * repete nasce igual à anterior, que pode ser de antes disso.
 */
export default gatilho<(Posto & ComPassado) | OrdemServico>({
  colecao: ['postos', 'ordens_servico'],
  quando: ({ colecao, antes, depois }) =>
    colecao === 'postos'
      ? !!antes && !!depois && antes.clienteId !== depois.clienteId
      : !antes && !!depois && 'origem' in depois && depois.origem === 'recorrente',
  executar: ({ ambiente, colecao, id, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const postoId = colecao === 'postos' ? id : (depois as OrdemServico).postoId
      const posto = postoId ? await t.ler<Posto & ComPassado>(`${raiz}/postos/${postoId}`) : null
      if (!posto?.clienteId) return
      const { clienteId } = posto
      const foiDele = new Set(tudoOQueValeu(posto, 'clienteId'))
      const ordens = await t.buscar<OrdemServico>(`${raiz}/ordens_servico`, { filtros: [['ativa', '==', true]] })
      const vao = ordens.filter(
        ordem =>
          ordem.postoId === postoId &&
          POR_COMECAR.includes(ordem.situacao) &&
          ordem.clienteId !== clienteId &&
          foiDele.has(ordem.clienteId),
      )
      if (!vao.length) return
      const cliente = await t.ler<Cliente>(`${raiz}/clientes/${clienteId}`)
      const guardado = posto.contratoId ? await t.ler<Contrato>(`${raiz}/contratos/${posto.contratoId}`) : null
      const contrato = guardado && naData(guardado, hoje())
      for (const { id: ordem, clienteNome, empresaId, historico } of vao)
        t.atualizar(`${raiz}/ordens_servico/${ordem}`, {
          clienteId,
          clienteNome: cliente?.nome ?? '',
          contato: quemRecebe(planoDoContrato(contrato ?? {}), cliente),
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
