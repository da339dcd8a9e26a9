import { z } from 'zod'
import type { Funcionario } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { RecusaDoEsocial } from '../../pendencia'
import { acaoDoEsocial, idDeRegistro } from '../../servidor/acao'
import type { ReferenciaDoEvento } from '../../tipos'
import { type Mesa, naMesa } from './mesa'
import { conferirQuePodeSeguir, nomeDoEvento } from './pedidoSobreEvento'
import { gerarRascunho, type RascunhoGuardado } from './rascunhos'
import { tipoDoCodigo } from './tipoDeEvento'

const codigoDaLinha = z.string().min(1).max(30).optional()

const RECUSAS: Partial<Record<RascunhoGuardado['desfecho'], (evento: string) => string>> = {
  nada_mudou: evento => `Nada mudou desde o último ${evento} aceito pelo eSocial.`,
  ja_aceito: evento => `O ${evento} já foi aceito. Para corrigir um dado dele, gere a retificação na aba Eventos.`,
  a_caminho: evento => `O ${evento} está a caminho do governo. Espere a resposta e gere de novo.`,
}

/** O CPF e a matrícula são os da ficha, diga o pedido o que disser. */
async function comOsDadosDaFicha(
  mesa: Mesa,
  empresaId: string,
  referencia: ReferenciaDoEvento,
): Promise<ReferenciaDoEvento> {
  if (!referencia.funcionarioId) return referencia
  const ficha = await mesa.ler<Funcionario>('funcionarios', referencia.funcionarioId)
  if (ficha?.empresaId !== empresaId) throw new RecusaDoEsocial('Esta pessoa não é desta empresa.')
  const matricula = ficha.esocial?.matriculaNoEsocial || ficha.matricula || null
  return { tipo: 'pessoa', funcionarioId: ficha.id, cpf: soDigitos(ficha.cpf), matricula }
}

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: idDeRegistro,
    codigo: z.string().regex(/^S-\d{4}$/),
    referencia: z
      .object({
        tipo: z.string().max(20),
        funcionarioId: idDeRegistro.optional(),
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
      const { codigo, empresaId } = pedido
      if ((await tipoDoCodigo(codigo)).foraDeGerar) throw new RecusaDoEsocial(`O ${codigo} não se gera por aqui.`)
      const referencia = await comOsDadosDaFicha(mesa, empresaId, pedido.referencia)
      const { desfecho, evento } = await gerarRascunho(mesa, { ...pedido, referencia })
      if (desfecho === 'criado' || desfecho === 'atualizado') {
        await conferirQuePodeSeguir(mesa, evento)
        mesa.anotar('gerar', empresaId, nomeDoEvento(evento))
      }
      return { desfecho, evento }
    }).then(({ desfecho, evento }) => {
      // Fora da transação: o rascunho que perdeu a razão de ser fica cancelado mesmo com a recusa.
      const recusa = RECUSAS[desfecho]?.(nomeDoEvento(evento))
      if (recusa) throw new RecusaDoEsocial(recusa)
      if (evento.situacao === 'rejeitado')
        throw new RecusaDoEsocial(
          `O ${nomeDoEvento(evento)} foi rejeitado com estes mesmos dados. Corrija o cadastro, ou reenvie na aba Pede ação.`,
        )
      return { eventoId: evento.id, situacao: evento.situacao, avisos: evento.avisos ?? [] }
    }),
})
