/*
 * Answers the administration of the integrations through a single function, where `acao` chooses
 * what is done. The discriminated union checks the fields that belong to that action, and the
 * switch hands them to the key or webhook functions. The environment comes from the actor in the
 * context and is not a field of the request.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import type { AcoesDasIntegracoes } from '../../contratos'
import { EVENTOS_DO_DOCUMENTO } from '../../envelope/provas'
import { umIdLocal } from '../../servidor/pedido'
import type { EventoDoDocumento } from '../../tipos'
import { criarChave, listarChaves, revogarChave } from './chaves'
import { apagarWebhook, listarWebhooks, salvarWebhook, testarWebhook } from './webhooks'

/**
 * The cast only satisfies the type of z.enum; at run time the list holds the keys of
 * EVENTOS_DO_DOCUMENTO, so an event added there is accepted here too.
 */
const umEvento = z.enum(Object.keys(EVENTOS_DO_DOCUMENTO) as [EventoDoDocumento])

/** As chaves e os endereços por onde outro sistema cria documentos e sabe deles. */
export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('listar') }),
    z.object({ acao: z.literal('criarChave'), nome: z.string().trim().min(2).max(60) }),
    z.object({ acao: z.literal('revogarChave'), id: umIdLocal }),
    z.object({
      acao: z.literal('salvarWebhook'),
      id: umIdLocal.nullable(),
      url: z.string().max(500),
      eventos: z.array(umEvento).max(20),
      ativo: z.boolean(),
      escopo: z.enum(['api', 'todos']),
    }),
    z.object({ acao: z.literal('testarWebhook'), id: umIdLocal }),
    z.object({ acao: z.literal('apagarWebhook'), id: umIdLocal }),
  ]),
  // Por um endereço se sabe dos documentos de todas as empresas.
  quem: administraAEmpresaToda,
  async executar(pedido, contexto): Promise<AcoesDasIntegracoes[keyof AcoesDasIntegracoes]['responde']> {
    const ambiente = contexto.ator.orgId
    switch (pedido.acao) {
      case 'criarChave':
        return criarChave(contexto, ambiente, pedido.nome)
      case 'revogarChave':
        return revogarChave(contexto, ambiente, pedido.id)
      case 'salvarWebhook': {
        // `acao` has done its work by now and is dropped, so that salvarWebhook gets just the
        // webhook's fields.
        const { acao: _, ...dados } = pedido
        return salvarWebhook(contexto, ambiente, dados)
      }
      case 'testarWebhook':
        return testarWebhook(contexto, ambiente, pedido.id)
      case 'apagarWebhook':
        return apagarWebhook(contexto, ambiente, pedido.id)
      // Only 'listar' comes this far. Neither list depends on the other, so both are read at once.
      default: {
        const [chaves, webhooks] = await Promise.all([
          listarChaves(contexto, ambiente),
          listarWebhooks(contexto, ambiente),
        ])
        return { chaves, webhooks }
      }
    }
  },
})
