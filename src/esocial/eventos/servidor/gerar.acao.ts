/*
 * Generates an event from the current records when a person asks for it. Inside the transaction
 * the request is aligned with the person's record, the draft is stored, and the right to proceed
 * is confirmed. The outcome is then turned into either a refusal or the event's id, state and
 * warnings, after the transaction has closed.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import type { Funcionario } from '@/cadastro/tipos'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { referenciaDaPessoa } from '../../admissao/contrato'
import { esquecerPorGerar } from '../../admissao/servidor/porContaPropria'
import { fichaDoAfastamento } from '../../afastamentos/servidor/vinculoDoAfastamento'
import { type MesaDoEsocial, naMesa } from './mesa'
import { conferirQuePodeSeguir, nomeDoEvento } from './pedidoSobreEvento'
import { gerarRascunho, type RascunhoGuardado } from './rascunhos'
import { type PedidoDeEvento, tipoDoCodigo } from './tipoDeEvento'

const codigoDaLinha = z.string().min(1).max(30).optional()

/**
 * Outcomes that must reach the person as an error. 'criado', 'atualizado' and 'igual' have no
 * entry and count as success, while 'deixado' needs a mesa without an ator, which naMesa never
 * builds.
 */
const RECUSAS: Partial<Record<RascunhoGuardado['desfecho'], (evento: string) => string>> = {
  nada_mudou: evento => `Nada mudou desde o último ${evento} aceito pelo eSocial.`,
  ja_aceito: evento => `O ${evento} já foi aceito. Para corrigir um dado dele, gere a retificação na aba Eventos.`,
  a_caminho: evento => `O ${evento} está a caminho do governo. Espere a resposta e gere de novo.`,
}

type Pedido = Pick<PedidoDeEvento, 'referencia' | 'origem'> & { codigo: string; empresaId: string }

/** O CPF e a matrícula são os da ficha, diga o pedido o que disser; e um afastamento é da empresa do seu primeiro dia. */
async function comOsDadosDaFicha(mesa: MesaDoEsocial, pedido: Pedido): Promise<Pedido> {
  const { codigo, empresaId, referencia, origem } = pedido
  if (!referencia.funcionarioId) return pedido
  const atual = await mesa.ler<Funcionario>('funcionarios', referencia.funcionarioId)
  const ficha = atual && codigo === 'S-2230' ? await fichaDoAfastamento(mesa, atual, origem) : atual
  // Two companies are acceptable in the request: the person's current one and the one the leave
  // belongs to. With a current company B and a leave that began in A, asking under either A or B
  // passes, and the event is stored under A.
  if (!ficha?.empresaId || ![atual?.empresaId, ficha.empresaId].includes(empresaId))
    throw new RecusaDoEsocial('Esta pessoa não é desta empresa.')
  // The event is about to move to a company the request did not name, so the person's limits are
  // checked against that one too.
  if (ficha.empresaId !== empresaId)
    await conferirLimites({ banco: mesa.banco, ator: mesa.ator! }, { empresa: ficha.empresaId })
  // Replaces the whole referencia, so a cpf or matricula sent by the caller is dropped.
  return { ...pedido, empresaId: ficha.empresaId, referencia: referenciaDaPessoa(ficha) }
}

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    codigo: z.string().regex(/^S-\d{4}$/),
    referencia: z
      .object({
        tipo: z.string().max(20),
        funcionarioId: umId.optional(),
        cpf: z.string().max(20).optional(),
        matricula: z.string().max(60).nullish(),
        codRubr: codigoDaLinha,
        codLotacao: codigoDaLinha,
      })
      .default({ tipo: 'empresa' }),
    origem: z
      .record(z.string().max(40), z.unknown())
      .refine(origem => JSON.stringify(origem).length < 4_000)
      .nullish(),
  }),
  executar: (pedido, contexto) =>
    naMesa(contexto, async mesa => {
      const { codigo } = pedido
      // Some codes are closed to this action even if their type could prepare a draft;
      // gerarRascunho separately refuses those with no preparar.
      if ((await tipoDoCodigo(codigo)).foraDeGerar) throw new RecusaDoEsocial(`O ${codigo} não se gera por aqui.`)
      const daFicha = await comOsDadosDaFicha(mesa, pedido)
      const { desfecho, evento } = await gerarRascunho(mesa, daFicha)
      await esquecerPorGerar(mesa, evento)
      if (desfecho === 'criado' || desfecho === 'atualizado') {
        // Runs after the draft was written, but still inside the transaction: a refusal here
        // undoes that write.
        await conferirQuePodeSeguir(mesa, evento)
        mesa.anotar('gerar', daFicha.empresaId, nomeDoEvento(evento))
      }
      return { desfecho, evento }
    }).then(({ desfecho, evento }) => {
      // Fora da transação: o rascunho que perdeu a razão de ser fica cancelado mesmo com a recusa.
      const recusa = RECUSAS[desfecho]?.(nomeDoEvento(evento))
      if (recusa) throw new RecusaDoEsocial(recusa)
      // A rejected event gets here as 'igual': it still counts as open and its content matches
      // what the records say now, so no new draft was made.
      if (evento.situacao === 'rejeitado')
        throw new RecusaDoEsocial(
          `O ${nomeDoEvento(evento)} foi rejeitado com estes mesmos dados. Corrija o cadastro, ou reenvie na aba Pede ação.`,
        )
      return { eventoId: evento.id, situacao: evento.situacao, avisos: evento.avisos ?? [] }
    }),
})
