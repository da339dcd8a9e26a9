import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { abrirMesa, criarNaMesa, type MesaDeAlguem } from '@/data/servidor/mesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { avisoDaContagemQueJaHouve } from '../caixa/contagem'
import { estadoDoCaixa, saldoGuardadoDoCaixa } from '../caixa/estadoDoCaixa'
import { type EntradaDoCaixa, montarMovimentoDeCaixa, validarMovimentoDeCaixa } from '../caixa/movimento'
import { normalizarParametrosDoCaixa, type ParametrosDoCaixa } from '../caixa/parametros'
import { type EstadoDoCaixa, type MovimentoDeCaixa, saiDaGaveta } from '../caixa/tipos'
import { type ContaFinanceira, ehCaixa } from '../contas/tipos'

/** Um caixa e a história dele, lidos na transação: de dois que tiram o mesmo dinheiro, o segundo já não o acha. */
export interface CaixaNaMesa extends MesaDeAlguem {
  conta: ContaFinanceira
  params: ParametrosDoCaixa
  movimentos: MovimentoDeCaixa[]
  estado: EstadoDoCaixa
}

/** Nulo se a conta não é um caixa. */
export async function porOCaixaNaMesa(t: Transacao, ator: Ator, contaId: string): Promise<CaixaNaMesa | null> {
  const mesa = abrirMesa(t, ator)
  const { raiz } = mesa
  const conta = await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${contaId}`)
  if (!conta || !ehCaixa(conta)) return null
  const dados = { empresaId: conta.empresaId ?? '' }
  if (!estaAoAlcance('contas_financeiras', ator, { id: contaId, dados }))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança este caixa.')
  const dp = await t.ler<{ caixinha?: Partial<ParametrosDoCaixa> }>(`${raiz}/config/dp`)
  const params = normalizarParametrosDoCaixa(dp?.caixinha)
  const movimentos = await t.buscar<MovimentoDeCaixa>(`${raiz}/caixa_movimentos`, {
    filtros: [['contaId', '==', contaId]],
  })
  return { ...mesa, conta, params, movimentos, estado: estadoDoCaixa(contaId, movimentos, params) }
}

export function conferirMovimento({ estado, params }: CaixaNaMesa, entrada: EntradaDoCaixa): string[] {
  const conferido = validarMovimentoDeCaixa({
    entrada,
    params,
    saldoAtualCentavos: estado.saldoCentavos,
    caixaAberto: estado.aberto,
  })
  if (!conferido.ok) throw recusa(conferido.erro)
  return [...conferido.avisos, ...avisoDaContagemQueJaHouve(estado, entrada)]
}

/** Dois lançamentos nunca dividem o instante: é ele que dá a ordem dentro do dia. */
const proximoInstante = (movimentos: readonly MovimentoDeCaixa[]) =>
  new Date(movimentos.reduce((ms, { em }) => Math.max(ms, Date.parse(em) + 1), Date.now())).toISOString()

/** Grava o movimento e o saldo que resulta, e deixa a mesa pronta para o próximo. */
export function lancarNoCaixa(mesa: CaixaNaMesa, entrada: EntradaDoCaixa & { dia: Dia }): void {
  const { t, raiz, ator, conta } = mesa
  const movimento = montarMovimentoDeCaixa({
    id: novoId(),
    ...entrada,
    contaId: conta.id,
    empresaId: conta.empresaId,
    em: proximoInstante(mesa.movimentos),
    responsavelUid: ator.uid,
    criadoPor: ator.nome,
    limiteAprovacaoCentavos: mesa.params.limiteAprovacaoCentavos,
  })
  const { id, ...dados } = movimento
  mesa.movimentos = [...mesa.movimentos, movimento]
  mesa.estado = estadoDoCaixa(conta.id, mesa.movimentos, mesa.params)
  criarNaMesa(mesa, 'caixa_movimentos', id, dados)
  t.atualizar(`${raiz}/contas_financeiras/${conta.id}`, {
    saldo: { ...saldoGuardadoDoCaixa(mesa.estado, entrada.dia) },
  })
}

type Titulo = { despesaId: string } | { faturaId: string }

/**
 * A baixa de títulos por um caixa mexe na gaveta no mesmo commit. Por outra conta, ou sem conta, nada acontece. Com `tipo`, o
 * dinheiro vai no sentido contrário ao do título, como o pagamento que volta. Responde com o que quem a dá tem de saber.
 */
export async function baixarNoCaixa(
  t: Transacao,
  ator: Ator,
  contaId: string | null | undefined,
  baixas: readonly (Titulo &
    Pick<EntradaDoCaixa, 'valorCentavos'> & { dia: Dia; motivo: string; tipo?: 'recebimento' })[],
): Promise<string[]> {
  const mesa = contaId && (await porOCaixaNaMesa(t, ator, contaId))
  if (!mesa) return []
  // São todas do mesmo dia: a última diz o que as outras diriam, com o saldo que fica.
  let avisos: string[] = []
  for (const baixa of baixas.filter(({ valorCentavos }) => valorCentavos > 0)) {
    const entrada = {
      ...baixa,
      tipo: baixa.tipo ?? ('despesaId' in baixa ? 'pagamento' : 'recebimento'),
      responsavel: ator.nome,
    } as const
    avisos = conferirMovimento(mesa, entrada)
    lancarNoCaixa(mesa, entrada)
  }
  return avisos
}

/** Devolve a cada gaveta o que o título ainda tinha tirado dela, ou posto nela. Um engano se desfaz mesmo sem saldo. */
export async function estornarNoCaixa(t: Transacao, ator: Ator, titulo: Titulo, motivo: string): Promise<void> {
  const doTitulo = await t.buscar<MovimentoDeCaixa>(`orgs/${ator.orgId}/caixa_movimentos`, {
    filtros: ['despesaId' in titulo ? ['despesaId', '==', titulo.despesaId] : ['faturaId', '==', titulo.faturaId]],
  })
  for (const [contaId, movimentos] of agruparPor(doTitulo, ({ contaId }) => contaId)) {
    const porDevolver = somaDe(movimentos, um => (saiDaGaveta(um.tipo) ? um.valorCentavos : -um.valorCentavos))
    const mesa = porDevolver && (await porOCaixaNaMesa(t, ator, contaId))
    if (!mesa) continue
    // O que é de antes da abertura não saiu do dinheiro que ela declarou.
    const ids = new Set(movimentos.map(({ id }) => id))
    const saiu = -somaDe(mesa.estado.linhas, um => (ids.has(um.movimento.id) ? um.efeitoCentavos : 0))
    if (!saiu) continue
    const tipo = saiu > 0 ? 'recebimento' : 'pagamento'
    lancarNoCaixa(mesa, {
      ...titulo,
      tipo,
      valorCentavos: Math.abs(saiu),
      dia: hoje(),
      responsavel: ator.nome,
      motivo: `Estorno: ${motivo}`,
    })
  }
}
