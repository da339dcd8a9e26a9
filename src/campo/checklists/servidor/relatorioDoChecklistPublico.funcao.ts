/*
 * Serves the checklist report to whoever opens the emailed link. atenderNoPortao receives the
 * request and the expected purpose, and is given a callback that turns the link's target into two
 * things: who the report was sent to, and a montar function that builds the content. The content
 * joins the execution, its signature, its corrective actions, the addresses of its photos and
 * videos, and the house's branding, with internal details blanked out.
 */
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import { comPadroes } from '@/shell/identidade/identidade'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { atenderNoPortao, enderecosDoChecklist, PedidoAoPortao } from '../../acompanhar/servidor/portaoDoRelatorio'
import { lerAcao } from '../acoes'
import { type AssinaturaDoChecklist, comAssinatura, type ExecucaoChecklist, lerExecucao } from '../checklistMotor'
import {
  caminhoDosEnvios,
  ENVIO_DO_CHECKLIST,
  type EnviosDoChecklist,
  FINALIDADE_DO_CHECKLIST,
} from './relatorioAoCliente'

export default funcaoPublica({
  entrada: PedidoAoPortao,
  executar: (pedido, contexto) =>
    atenderNoPortao(contexto, FINALIDADE_DO_CHECKLIST, pedido, async ({ ambiente, alvo }) => {
      const { banco } = contexto
      const raiz = `orgs/${ambiente}`
      // The two reads do not depend on each other, so they run together. A missing address record
      // is not an error: it becomes an empty list below.
      const [execucao, envios] = await Promise.all([
        banco.ler<ExecucaoChecklist>(`${raiz}/checklists_execucoes/${alvo}`),
        banco.ler<EnviosDoChecklist>(caminhoDosEnvios(raiz, alvo)),
      ])
      // With the execution gone there is nothing to show, and null tells the caller so.
      if (!execucao) return null
      return {
        quem: {
          clienteId: execucao.clienteId,
          envio: ENVIO_DO_CHECKLIST,
          emails: envios?.emails ?? [],
        },
        // Kept as a function so that the heavier reads below happen only when it is called, not
        // while the recipients are being looked up.
        montar: async () => {
          // An execution without a client skips that read, and the name then falls back to an
          // empty string.
          const [cliente, assinatura, acoes, identidade] = await Promise.all([
            execucao.clienteId ? banco.ler<Cliente>(`${raiz}/clientes/${execucao.clienteId}`) : null,
            banco.ler<AssinaturaDoChecklist>(`${raiz}/checklists_assinaturas/${alvo}`),
            banco.buscar(`${raiz}/checklists_acoes`, { filtros: [['execId', '==', alvo]] }),
            banco.ler(`${raiz}/config/layout`),
          ])
          // O nome que veio do telefone pode ser o de outro cliente.
          const clienteNome = cliente?.nome ?? ''
          const lida = lerExecucao(comAssinatura(execucao, assinatura), alvo)
          const correcoes = acoes.map(acao => lerAcao(acao, acao.id))
          // Evidence comes from the checklist items and from the resolutions of its actions. An
          // action not yet resolved has a null resolucao and adds nothing to the list.
          const provas = [...lida.itens, ...correcoes.flatMap(({ resolucao }) => resolucao ?? [])]
          return {
            execucao: { ...lida, clienteNome },
            // Quem cuida da correção, e o que se escreveu por dentro, é assunto da casa.
            acoes: correcoes.map(acao => ({
              ...acao,
              clienteNome,
              historico: [],
              responsavelUid: '',
              responsavelNome: '',
            })),
            enderecos: await enderecosDoChecklist(contexto, raiz, alvo, provas),
            marca: marcaDaIdentidade(comPadroes(identidade)),
          }
        },
      }
    }),
})
