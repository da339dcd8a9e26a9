/*
 * Creates invoices in two ways: a planned one typed by a user, and one brought in from another
 * system as an imported line. Both end in `criarFatura`, which checks the permission to insert and
 * the billing locks before writing. The planned one has its fields checked by `conferirDigitada`;
 * the imported one goes through its own checks of reach, month, cited records and repetition, all
 * before the first write.
 */
import { createHash } from 'node:crypto'
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import { ehDiaIso } from '@/data/calendario/dias'
import { criarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { type ContaFinanceira, ehCaixa, IMPORTADO_NO_CAIXA } from '@/financeiro/contas/tipos'
import { exigirAlcance, type MesaDaEmissao } from '../emitir/servidor/mesa'
import { conferirDigitada } from '../emitir/servidor/prepararEmissao'
import { podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import type { Fatura } from '../tipos'
import { exigirAcao } from './faturaNaMesa'

function criarFatura(mesa: MesaDaEmissao, fatura: Fatura): void {
  exigirAcao(mesa.ator, 'inserir')
  recusarSe(podeMexerNoFaturamento({ ...mesa.travas, acao: 'criar', fatura }).motivo)
  criarComData(mesa, 'faturas', fatura)
}

export async function criarPrevista(
  mesa: MesaDaEmissao,
  corpo: object,
  resposta: Pick<Fatura, 'adicional' | 'cobraOMes'>,
) {
  const { fatura } = await conferirDigitada(mesa, novoId(), corpo, resposta)
  criarFatura(mesa, fatura)
  return { faturaId: fatura.id, texto: 'Fatura prevista criada — ela só ganha número e é cobrada depois de emitida.' }
}

/**
 * Missing, null and empty all mean that there is no date, which is why the import chooses between
 * dates with `||`; anything else has to be a valid ISO day.
 */
const dia = z
  .string()
  .refine(valor => !valor || ehDiaIso(valor))
  .nullish()

export const linhaImportada = z.object({
  origem: z.string().regex(/^[a-z0-9-]{1,30}$/),
  chave: z.string().min(1).max(1_000),
  clienteId: umId,
  empresaId: umId.optional(),
  contaBancariaId: umId.optional(),
  descricao: z.string().trim().max(500),
  referencia: z.string().trim().max(200).nullish(),
  notas: z.array(z.string().max(500)).max(10).default([]),
  valorCentavos: z.int().positive(),
  competenciaISO: dia,
  vencimentoISO: dia,
  pagamentoISO: dia,
  pago: z.boolean(),
})

/** Sem número nem retenções: já foi cobrada no outro sistema. O id sai da chave, e a linha só entra uma vez. */
export async function importarFatura(mesa: MesaDaEmissao, linha: z.output<typeof linhaImportada>) {
  const { t, ator, raiz, travas, hoje } = mesa
  const { origem, chave, clienteId, empresaId, contaBancariaId, valorCentavos, referencia } = linha
  // The due date stands in for a missing competence. The payment date is not enough on its own,
  // and such a line is refused.
  const dataEmissao = linha.competenciaISO || linha.vencimentoISO
  if (!dataEmissao) throw recusa('A linha não tem competência nem vencimento.')
  exigirAlcance(ator, linha)
  recusarSe(
    podeMexerNaCompetencia({ competencia: dataEmissao, fechadoAte: travas.cfgDp?.fechadoAte, acao: 'criar' }).motivo,
  )
  // Company and account are optional and skipped when absent, but any id that is given must still
  // exist.
  const citados = { clientes: clienteId, empresas: empresaId, contas_financeiras: contaBancariaId }
  for (const [colecao, citado] of Object.entries(citados))
    if (citado && !(await t.ler(`${raiz}/${colecao}/${citado}`)))
      throw recusa('O cliente, a empresa ou a conta desta linha não existe mais.')
  if (contaBancariaId && ehCaixa(await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${contaBancariaId}`)))
    throw recusa(IMPORTADO_NO_CAIXA)
  // The same origin and key give the same id at each attempt. The origin cannot contain a space,
  // so the first space marks where the key begins and two different pairs never form the same
  // text.
  const faturaId = `imp_${createHash('sha256').update(`${origem} ${chave}`).digest('hex').slice(0, 32)}`
  // Whatever is still stored under this id blocks the line, whatever its status.
  if (await t.ler(`${raiz}/faturas/${faturaId}`)) throw recusa('Esta linha já foi importada.')
  // The fields for a paid line are spread last so that `Paga` replaces `Emitida`. Such a line
  // counts as received in full, on the payment date or, failing that, the due date and then the
  // issue date: with no payment date and a due date of 2025-05-10, it is paid on 2025-05-10. The
  // account is stored only in this case.
  criarFatura(mesa, {
    id: faturaId,
    status: 'Emitida',
    clienteId,
    empresaId,
    valorCentavos,
    dataEmissao,
    descricao: linha.descricao,
    dataVencimento: linha.vencimentoISO || undefined,
    competencia: linha.competenciaISO?.slice(0, 7) || undefined,
    observacao: [`Importado do ${origem.toUpperCase()}`, referencia && `ref.: ${referencia}`, ...linha.notas]
      .filter(Boolean)
      .join(' · '),
    importacao: { origem, chave, em: hoje },
    ...(linha.pago && {
      status: 'Paga',
      dataPagamento: linha.pagamentoISO || linha.vencimentoISO || dataEmissao,
      valorPagoCentavos: valorCentavos,
      contaBancariaId,
    }),
  })
  return { faturaId, texto: 'Fatura importada.' }
}
