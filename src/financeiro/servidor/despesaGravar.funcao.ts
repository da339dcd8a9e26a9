import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import { conferirLimites } from '@/sessao/servidor/limites'
import { DESPESAS_POR_CHAMADA, type RespostaDasDespesas } from '../despesa'
import { lancaDespesas } from '../direitos'
import { gravarDespesas, lerDespesas } from './gravarDespesas'

const id = z.string().regex(/^[^/]{1,300}$/)
const dia = z.string().refine(ehDiaIso)

// Pagamento, aprovação e remessa têm cada um o seu caminho: por aqui não entram.
const campos = z
  .strictObject({
    descricao: z.string().max(300),
    categoriaId: id,
    postoId: id,
    centroCustoId: id,
    empresaId: id,
    valorCentavos: z.number().int(),
    dataCompetencia: dia,
    dataVencimento: dia,
    previstoPara: dia,
    observacao: z.string().max(2000),
    status: z.enum(['Pendente', 'Cancelada']),
    canceladaEm: z.iso.datetime().nullable(),
    canceladaPor: z.string().max(200).nullable(),
    origem: z.string().max(60),
    competenciaFolha: z.string().refine(ehMes),
    versaoPonte: z.number().int(),
    pessoas: z.number().int(),
    canceladaPelaCobertura: z.boolean(),
    pedidosConsiderados: z.array(id).max(500),
  })
  .partial()

const operacao = z.discriminatedUnion('op', [
  z.object({ op: z.enum(['criar', 'mudar']), id, campos }),
  z.object({ op: z.literal('apagar'), id }),
])

export default funcao({
  entrada: z.object({
    operacoes: z
      .array(operacao)
      .min(1)
      .max(DESPESAS_POR_CHAMADA)
      .refine(lista => new Set(lista.map(({ id }) => id)).size === lista.length, 'Um lançamento veio duas vezes.'),
  }),
  quem: lancaDespesas,
  executar: ({ operacoes }, contexto): Promise<RespostaDasDespesas> =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const guardadas = await lerDespesas(
        t,
        ator.orgId,
        operacoes.map(({ id }) => id),
      )
      const tocadas = [...guardadas.values(), ...operacoes.flatMap(o => (o.op === 'apagar' ? [] : o.campos))]
      await conferirLimites(contexto, { empresa: tocadas.map(({ empresaId }) => empresaId) })
      return gravarDespesas(t, ator, operacoes)
    }),
})
