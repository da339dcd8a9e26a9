/*
 * Takes a batch of creations, changes and deletions of payable entries, checks it and writes it
 * inside one transaction. The zod schemas bound what may come in; the small functions below
 * compare an operation with the stored entry of the same id. The handler runs the checks before
 * gravarDespesas writes: action rights, company and post limits, origin, payroll, then split
 * conflicts. A failed check throws and stops the whole batch, whereas refusals found by
 * gravarDespesas come back in recusas, unless todasOuNenhuma turns the first one into a throw.
 */
import { CAMPO_ID, iguais } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import {
  DESPESAS_POR_CHAMADA,
  type Despesa,
  type EscritaDeDespesa,
  type OperacaoEmDespesa,
  ORIGEM_DA_PONTE,
  type RespostaDasDespesas,
} from '@/data/lancamentos/despesa'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { type ContaFinanceira, ehCaixa, IMPORTADO_NO_CAIXA } from '../contas/tipos'
import { ehDoFinanceiro } from '../direitos'
import { SO_PELA_LIXEIRA } from '../pagar/recusaDaDespesa'
import { idDaContaDaLinha } from '../rateio'
import { temFolhaInventada } from './folhaInventada'
import { gravarDespesas, lerDespesas } from './gravarDespesas'

const texto = z.string().max(300)
const dia = z.string().refine(ehDiaIso)
const mes = z.string().refine(ehMes)

const parte = z.object({
  categoriaId: umIdOuVazio.nullable(),
  postoId: umIdOuVazio.nullable(),
  centroCustoId: umIdOuVazio.nullable(),
  centavos: z.number(),
})

// Pagamento, aprovação e remessa têm cada um o seu caminho: por aqui não entram.
const campos = z
  .strictObject({
    descricao: texto,
    fornecedorId: umIdOuVazio,
    fornecedorNome: texto,
    fornecedorDocumento: texto,
    referencia: texto,
    categoriaId: umIdOuVazio,
    categoriaLegado: texto,
    postoId: umIdOuVazio,
    centroCustoId: umIdOuVazio,
    empresaId: umIdOuVazio,
    rateio: z.array(parte).max(500),
    linhaDigitavel: z.string().regex(/^\d{0,48}$/),
    formaPagamento: texto,
    anexoUrl: z
      .string()
      .max(2000)
      .regex(/^(https?:\/\/|\/|$)/),
    contaFixaId: umId,
    competenciaFixa: mes,
    importacao: z.object({ origem: texto, chave: z.string().min(1).max(1000), em: dia }),
    valorCentavos: z.number().int(),
    dataCompetencia: dia,
    dataVencimento: dia,
    previstoPara: dia,
    observacao: z.string().max(2000),
    status: z.enum(['Pendente', 'Cancelada']),
    canceladaEm: z.iso.datetime().nullable(),
    canceladaPor: z.string().max(200).nullable(),
    // As outras origens são de quem lança pelo servidor.
    origem: z.string().refine((origem): boolean => origem === ORIGEM_DA_PONTE),
    competenciaFolha: mes,
    versaoPonte: z.number().int(),
    pessoas: z.number().int(),
    canceladaPelaCobertura: z.boolean(),
    pedidosConsiderados: z.array(umId).max(500),
  })
  .partial()

const operacao = z.discriminatedUnion('op', [
  z.object({
    op: z.enum(['criar', 'mudar']),
    // Com o separador das partes de um rateio, a conta não se acharia mais pelo id.
    id: umId.refine((texto): boolean => idDaContaDaLinha(texto) === texto),
    campos,
    rateioAoAbrir: z.array(parte).max(500).optional(),
    jaPaga: z.object({ em: dia, contaBancariaId: umId.optional() }).optional(),
  }),
  z.object({ op: z.literal('apagar'), id: umId }),
])

/**
 * The schema accepts a single origin, so a creation that carries origem at all is a payroll line.
 */
const lancaAFolha = (operacao: OperacaoEmDespesa): operacao is EscritaDeDespesa =>
  operacao.op === 'criar' && operacao.campos.origem === ORIGEM_DA_PONTE

/** Lançar a folha cria, muda e apaga linhas de uma vez só: vale como editar. */
const acaoDaOperacao = (operacao: OperacaoEmDespesa) =>
  operacao.op === 'criar' && !lancaAFolha(operacao) ? 'inserir' : 'editar'

/** A conta de uma rescisão ou de um pedido segue o que a gerou: reativada por aqui, pagaria o que foi desfeito. */
function mexeNoEstadoAlheio(operacao: OperacaoEmDespesa, atual: Despesa | undefined): boolean {
  // Entries typed in by a person have no origem and pass here; so do the payroll ones.
  if (operacao.op !== 'mudar' || !atual?.origem || atual.origem === ORIGEM_DA_PONTE) return false
  // A change that leaves status out falls back to the stored one and passes. Stored Cancelada with
  // Pendente asked gives true, and so does the reverse.
  return (operacao.campos.status ?? atual.status) !== atual.status
}

/** A divisão pedida, se já é a guardada, foi a própria pessoa que a gravou, sem o saber. */
function desfazODeOutro(operacao: OperacaoEmDespesa, atual: Despesa | undefined): boolean {
  // An empty array is truthy: an entry opened without a split is still compared. Leaving the field
  // out skips the check.
  if (operacao.op !== 'mudar' || !operacao.rateioAoAbrir) return false
  const guardado = atual?.rateio ?? []
  // Opened with [900], stored [900]: passes. Opened with [900], stored [400, 500], asking for
  // [400, 500]: passes as a repeat. Opened with [], stored [900], asking for [400, 500]: conflict.
  return !iguais(operacao.rateioAoAbrir, guardado) && !iguais(operacao.campos.rateio, guardado)
}

/** Os postos a que a operação passa o custo. Os da folha são os de quem trabalhou, e confere-os ela. */
function postosQueGanham(operacao: OperacaoEmDespesa, atual: Despesa | undefined): (string | null | undefined)[] {
  // The stored origin wins over the one sent; the sent one counts when the entry does not exist
  // yet.
  if (operacao.op === 'apagar' || (atual ?? operacao.campos).origem === ORIGEM_DA_PONTE) return []
  const postosDe = ({ postoId, rateio = [] }: Partial<Despesa>) => [postoId, ...rateio.map(parte => parte.postoId)]
  const havia = postosDe(atual ?? {})
  // Posts the entry already had, directly or in a split part, are not a gain. With p2 stored, a
  // split between no post and p2 yields no post id to check.
  return postosDe(operacao.campos).filter(id => !havia.includes(id))
}

async function contasQuePagaram(t: Transacao, ambiente: string, operacoes: readonly OperacaoEmDespesa[]) {
  // The Set matters for the count below: three imported lines paid from one account must ask for
  // one id, or the comparison of lengths would report a missing account.
  const ids = [...new Set(operacoes.flatMap(o => (o.op === 'criar' && o.jaPaga?.contaBancariaId) || []))]
  if (!ids.length) return []
  const contas = await t.buscar<ContaFinanceira>(`orgs/${ambiente}/contas_financeiras`, {
    filtros: [[CAMPO_ID, 'in', ids]],
  })
  if (contas.length < ids.length) throw new ErroDaNuvem('not-found', 'A conta do banco não existe mais.')
  if (contas.some(ehCaixa)) throw recusa(IMPORTADO_NO_CAIXA)
  return contas
}

/**
 * Ids are unique within a batch because the stored entries are read once, up front; a second
 * operation on the same id would be judged against a state the first one had already changed.
 */
export default funcao({
  entrada: z.object({
    chave: z.string().max(100).optional(),
    /** A recusa de uma desfaz as outras: um parcelamento não fica com parcelas a menos. */
    todasOuNenhuma: z.boolean().optional(),
    operacoes: z
      .array(operacao)
      .min(1)
      .max(DESPESAS_POR_CHAMADA)
      .refine(lista => new Set(lista.map(({ id }) => id)).size === lista.length, 'Um lançamento veio duas vezes.'),
  }),
  quem: ehDoFinanceiro,
  executar: ({ chave, operacoes, todasOuNenhuma }, contexto): Promise<RespostaDasDespesas> =>
    contexto.umaVez(chave, async t => {
      const { ator } = contexto
      const negada = operacoes.map(acaoDaOperacao).find(acao => !atorPode(ator, acao))
      if (negada) throw new ErroDaNuvem('permission-denied', `Seu acesso não permite ${negada} lançamentos.`)
      const guardadas = await lerDespesas(
        t,
        ator.orgId,
        operacoes.map(({ id }) => id),
      )
      // Stored entries and incoming fields are both listed, so the limits cover the company an
      // entry leaves as well as the one it goes to. A deletion brings no fields and is covered by
      // its stored entry.
      const tocadas = [
        ...guardadas.values(),
        ...(await contasQuePagaram(t, ator.orgId, operacoes)),
        ...operacoes.flatMap(o => (o.op === 'apagar' ? [] : o.campos)),
      ]
      await conferirLimites(contexto, {
        empresa: tocadas.map(({ empresaId }) => empresaId),
        posto: operacoes.flatMap(uma => postosQueGanham(uma, guardadas.get(uma.id))),
      })
      if (operacoes.some(uma => mexeNoEstadoAlheio(uma, guardadas.get(uma.id)))) throw recusa(SO_PELA_LIXEIRA)
      // Payroll lines already stored are being relaunched, so just the new ids are looked up in
      // the closed payroll.
      const novasDaFolha = operacoes.filter(lancaAFolha).filter(({ id }) => !guardadas.has(id))
      if (await temFolhaInventada(t, ator.orgId, novasDaFolha))
        throw recusa('Estas linhas não estão na folha fechada do mês. Abra a folha de novo e lance outra vez.')
      if (operacoes.some(uma => desfazODeOutro(uma, guardadas.get(uma.id))))
        throw recusa(
          'Outra pessoa mudou a divisão desta conta enquanto você editava, e nada foi gravado. Abra de novo e confira.',
        )
      const resposta = await gravarDespesas(t, ator, operacoes)
      // Throwing inside the transaction also drops the entries that were accepted, so one
      // instalment in a closed month leaves none of the plan.
      if (todasOuNenhuma) recusarSe(resposta.recusas[0]?.erro ?? null)
      return resposta
    }),
})
