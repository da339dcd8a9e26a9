/*
 * Runs one named action on a document that already exists. The request must fit the action schema
 * plus an id, and the caller must be someone who sends documents; the dispatcher then picks the
 * matching module from ./acoes. Before it runs, preparar reads the envelope from the caller's own
 * environment and applies reach, the action's own rule and the trash rule, in that order. What it
 * returns is the context the action works with.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { type Acao, despachante, pedidoDeAcao } from '@nuvem/servidor/funcoes/acao'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { umId } from '@/data/servidor/umId'
import type { AssinaturaAcao } from '../contratos'
import { enviaDocumentos } from '../direitos'
import { estaNaLixeira } from '../envelope/guarda'
import type { Envelope } from '../tipos'
import type { DocumentoDaAcao, RegraDaAcao } from './acao'
import { alcancaDocumento } from './alcance'
import { caminhoDoEnvelope } from './caminhos'

const despachar = despachante({
  arquivos: import.meta.glob<{ default: Acao & RegraDaAcao }>('./acoes/*.acao.ts'),
  desconhecida: acao => `As assinaturas não conhecem a ação "${acao}".`,
  async preparar({ id, contexto }: { id: string; contexto: Contexto }, _, acao): Promise<DocumentoDaAcao> {
    const { ator, banco } = contexto
    const ambiente = ator.orgId
    const envelope = await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
    // O de outra empresa ouve o mesmo que o que não existe.
    if (!envelope || !alcancaDocumento(ator, envelope))
      throw new ErroDaNuvem('not-found', 'Este documento não existe mais.')
    if (acao.quem && !acao.quem(ator, envelope))
      throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite esta ação neste documento.')
    // Comes after the permission check, so someone without access hears about the access and not
    // about the trash. An action gets past this point for a trashed document when it declares
    // naLixeira.
    if (estaNaLixeira(envelope) && !acao.naLixeira) throw recusa('Este documento está na lixeira: restaure-o antes.')
    return { contexto, ambiente, envelope, autor: { tipo: 'usuario', nome: ator.nome } }
  },
})

/** Toda mudança que quem envia faz num documento que já existe. */
export default funcao({
  entrada: pedidoDeAcao.extend({ id: umId }),
  quem: enviaDocumentos,
  executar: (pedido, contexto) => despachar(pedido, { id: pedido.id, contexto }) as Promise<AssinaturaAcao['responde']>,
})
