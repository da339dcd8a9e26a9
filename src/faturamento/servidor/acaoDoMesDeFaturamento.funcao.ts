/*
 * Moves the billing month through its states: start closing, give up, close and reopen. Inside one
 * transaction it reads the control document and the month's record, lets `decidir` refuse or work
 * out the new `fechadoAte` and `fechando`, and then writes both documents and the audit trail.
 * `fechadoAte` is the last closed month, and months are compared as text, which works because the
 * year comes before the month. A refusal throws before anything is written.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { lerNoitesPorAcertar } from '@/eventos/livros/servidor/lerNoitesPorAcertar'
import type { Ator } from '@/sessao/permissoes/ator'
import type { PedidoDeAprovacaoDoFaturamento } from '../aprovar/tipos'
import type { EncerramentoDeContrato } from '../contratos/contratoSituacao'
import { ehAdminDoFaturamento, fechaOMes } from '../direitos'
import {
  type ControleDoFaturamento,
  ESTADO_DEPOIS_DA_ACAO,
  type FechamentoDoFaturamentoNoMes,
  lerFechamentoDoFaturamento,
} from '../fechamento/controle'
import { impedimentosDoMes, mesesDasNoites, motivoParaReabrir, podeFecharOMes } from '../fechamento/fecharOMes'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura, NotaFiscalServico } from '../tipos'

const entrada = z.object({
  acao: z.enum(['iniciar', 'desistir', 'fechar', 'reabrir']),
  mes: z.string().refine(ehMes),
  motivo: z.string().trim().max(2_000).default(''),
})

/**
 * Gathers what could hold up the closing. Invoices, measurements and fiscal notes are read from
 * the first month after `fechadoAte`, not just from `mes`, since closing a later month closes
 * those in between too.
 */
async function lerImpedimentos(t: Transacao, { orgId }: Ator, mes: Mes, cfgFat: ControleDoFaturamento | null) {
  const { fechadoAte } = lerFechamentoDoFaturamento(cfgFat)
  const ler = <T>(colecao: string, ...filtros: Filtro[]) => t.buscar<T>(`orgs/${orgId}/${colecao}`, { filtros })
  const dosMesesAbertos: Filtro = ['competencia', '>', fechadoAte]
  return impedimentosDoMes({
    mes,
    fechadoAte,
    hoje: hoje(),
    cfgFat,
    faturas: await ler<Fatura>('faturas', dosMesesAbertos),
    medicoes: await ler<Medicao>('medicoes', dosMesesAbertos),
    notas: await ler<NotaFiscalServico>('notas_fiscais', dosMesesAbertos),
    empresas: await ler<Empresa>('empresas'),
    contratos: await ler<Contrato>('contratos'),
    encerramentos: await ler<EncerramentoDeContrato>('contratos_encerramentos'),
    pedidos: await ler<PedidoDeAprovacaoDoFaturamento>('faturamento_aprovacoes', ['status', '==', 'pendente']),
    noites: await lerNoitesPorAcertar(t, orgId, mesesDasNoites(mes, fechadoAte)),
  })
}

/**
 * Works out the next state without writing it. Reopening is handled first because it needs a
 * closed month, while the other three actions are refused on one.
 */
async function decidir(
  t: Transacao,
  ator: Ator,
  { acao, mes, motivo }: z.output<typeof entrada>,
  cfgFat: ControleDoFaturamento | null,
): Promise<{ fechadoAte: Mes; fechando: object | null; pendencias?: string[] }> {
  const { fechadoAte, fechando } = lerFechamentoDoFaturamento(cfgFat)
  if (acao === 'reabrir') {
    recusarSe(motivoParaReabrir(motivo, ehAdminDoFaturamento(ator)))
    if (mes > fechadoAte) throw recusa(`${mesBr(mes)} não está fechado.`)
    // Months reopen from the last one back: with 03/2025 closed last, 02/2025 is refused until
    // 03/2025 is reopened, which leaves `fechadoAte` at 2025-02.
    if (mes < fechadoAte) throw recusa(`Reabra antes ${mesBr(fechadoAte)}, o último mês fechado.`)
    return { fechadoAte: mesAnterior(mes), fechando: null }
  }
  if (mes <= fechadoAte) throw recusa(`${mesBr(mes)} já está fechado.`)
  if (acao === 'iniciar') {
    // One closing can be under way at a time, whichever month it is for.
    if (fechando) throw recusa(`${fechando.por} já começou o fechamento de ${mesBr(fechando.mes)}.`)
    return { fechadoAte, fechando: { mes, porUid: ator.uid, por: ator.nome, em: new Date() } }
  }
  if (acao === 'desistir') {
    if (fechando?.mes !== mes) throw recusa(`O fechamento de ${mesBr(mes)} não foi começado.`)
    return { fechadoAte, fechando: null }
  }
  const impedimentos = await lerImpedimentos(t, ator, mes, cfgFat)
  // Pending items do not block by themselves: with a good enough `motivo` the month closes, and
  // they are kept below as the record of what was accepted.
  recusarSe(podeFecharOMes(impedimentos, motivo).motivo)
  const pendencias = impedimentos.map(({ titulo, exemplos }) =>
    exemplos.length ? `${titulo} (${exemplos.join(', ')})` : titulo,
  )
  // Goes straight to `mes`: from 2025-01, closing 2025-04 also closes February and March.
  return { fechadoAte: mes, fechando: null, pendencias }
}

export default funcao({
  entrada,
  quem: fechaOMes,
  executar: (pedido, { banco, ator }) =>
    banco.transacao(async t => {
      const { acao, mes, motivo } = pedido
      const controle = `orgs/${ator.orgId}/config/faturamento` as const
      const registro = `orgs/${ator.orgId}/financeiro_fechamentos/${mes}` as const
      const cfgFat = await t.ler<ControleDoFaturamento>(controle)
      const doMes = await t.ler<{ faturamento?: FechamentoDoFaturamentoNoMes }>(registro)
      const { fechadoAte, fechando, pendencias } = await decidir(t, ator, pedido, cfgFat)

      const ato = { acao, por: ator.nome, porUid: ator.uid, ...(motivo && { motivo }) }
      const fechamento = { fechadoAte, fechando, ultimo: { ...ato, mes, em: new Date() } }
      // Mesclar deixaria no último ato o motivo do anterior.
      if (cfgFat) t.atualizar(controle, { fechamento })
      else t.criar(controle, { fechamento })

      const em = agoraEmISO()
      // The trail is a list and is written whole, so the earlier entries are copied in before the
      // new one. `fechadoPor` and its companions go in on closing alone; the merge below leaves
      // them in place on reopening, so the record still says who closed the month.
      const faturamento: FechamentoDoFaturamentoNoMes = {
        estado: ESTADO_DEPOIS_DA_ACAO[acao],
        atualizadoPor: ator.nome,
        atualizadoEm: em,
        ...(acao === 'fechar' && { fechadoPor: ator.nome, fechadoPorUid: ator.uid, fechadoEm: em }),
        trilha: [...(doMes?.faturamento?.trilha ?? []), { ...ato, em, ...(!!pendencias?.length && { pendencias }) }],
      }
      t.mesclar(registro, { faturamento })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'config',
        docId: 'faturamento',
        antes: null,
        depois: {
          fechamento: { acao, mes, fechadoAte, motivo: motivo || null },
        },
      })
      return { fechadoAte }
    }),
})
