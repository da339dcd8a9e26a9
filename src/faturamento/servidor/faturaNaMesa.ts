import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { abrirMesa, gravarComData, type MesaDeAlguem } from '@/data/servidor/mesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { avisoDoMesFechado } from '@/eventos/livros/noitesPorAcertar'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { contratoNoMes } from '../contratos/contratoNoMes'
import { brutoSeFaturada, recebidoDaFatura } from '../fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { comoLista } from '../fatura/leitura'
import { comAsNotas } from '../fatura/notaDeCredito'
import { fechamentoQueVale, type Travas } from '../fechamento/travaFaturamento'
import type { Contrato, Fatura } from '../tipos'

/** Uma fatura e as travas dos meses, lidas na transação: se algo disso mudar antes do commit, tudo roda de novo. */
export interface FaturaNaMesa extends MesaDeAlguem {
  fatura: Fatura
  travas: Travas
}

export function exigirAcao(ator: Ator, acao: 'inserir' | 'editar' | 'excluir'): void {
  if (!atorPode(ator, acao)) throw new ErroDaNuvem('permission-denied', `Seu acesso não permite ${acao}.`)
}

export const lerTravas = async (t: Transacao, raiz: string): Promise<Travas> => ({
  cfgDp: await t.ler<NonNullable<Travas['cfgDp']>>(`${raiz}/config/dp`),
  cfgFat: await t.ler<NonNullable<Travas['cfgFat']>>(`${raiz}/config/faturamento`),
})

export async function porNaMesa(t: Transacao, ator: Ator, faturaId: string): Promise<FaturaNaMesa> {
  const mesa = abrirMesa(t, ator)
  const { raiz } = mesa
  const fatura = await t.ler<Fatura>(`${raiz}/faturas/${faturaId}`)
  if (!fatura) throw recusa('A fatura não existe mais — recarregue a lista.')
  const deAgora =
    !fatura.empresaId && fatura.contratoId ? await t.ler<Contrato>(`${raiz}/contratos/${fatura.contratoId}`) : null
  const contrato = deAgora && contratoNoMes(deAgora, fatura.competencia)
  const dados = {
    empresaId: fatura.empresaId || contrato?.empresaId || '',
    clienteId: fatura.clienteId || fatura.exclusao?.clienteId || '',
  }
  if (!estaAoAlcance('faturas', ator, { id: faturaId, dados }))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança esta fatura.')
  const travas = await lerTravas(t, raiz)
  return { ...mesa, travas, fatura: contrato?.empresaId ? { ...fatura, empresaId: contrato.empresaId } : fatura }
}

/** Com a baixa, ou com a fatura, sai tudo o que ela recebeu: só o que quem a desfaz via, e não o que um colega acaba de lançar. */
export function conferirORecebido(fatura: Fatura, vistoCentavos: number | undefined): void {
  const recebidoCentavos = recebidoDaFatura(fatura)
  recusarSe(
    vistoCentavos !== undefined &&
      recebidoCentavos !== vistoCentavos &&
      `O que esta fatura recebeu mudou entretanto: agora são ${formatarCentavos(recebidoCentavos)}. Confira, e comece de novo.`,
  )
}

/** O que se abateu numa que ainda não conta, ou já não contava, só conta agora, e um mês que já fechou não muda por isso. */
export function comOsCreditosEmMesAberto(fatura: Fatura, { cfgDp, cfgFat }: Travas): Fatura {
  const { ate } = fechamentoQueVale(cfgDp, cfgFat)
  const notas = comoLista(fatura.notasCredito)
  const noFechado = notas.filter(nota => !nota.cancelada && competenciaFechada(nota.competencia, ate))
  const competencia = competenciaDaFatura(fatura)
  return noFechado.length
    ? { ...fatura, ...comAsNotas(notas.map(nota => (noFechado.includes(nota) ? { ...nota, competencia } : nota))) }
    : fatura
}

/**
 * Um campo posto em `undefined` sai da fatura. A prevista que o banco paga, ou deixa de pagar, muda o mês dela ainda que já tenha
 * fechado, pois é nele que o contrato a conta: devolve o que quem o entregou tem de saber.
 */
export function gravarFatura(mesa: FaturaNaMesa, patch: Partial<Fatura>): string {
  const { fatura: antes, travas } = mesa
  const depois = { ...antes, ...patch }
  const passaAContar = !faturaEmitidaOuPaga(antes) && faturaEmitidaOuPaga(depois)
  gravarComData(mesa, 'faturas', antes, passaAContar ? comOsCreditosEmMesAberto(depois, travas) : depois)
  return avisoDoMesFechado(competenciaDaFatura(depois), fechamentoQueVale(travas.cfgDp, travas.cfgFat).ate, {
    oQue: 'a receita',
    diferencaCentavos: brutoSeFaturada(depois) - brutoSeFaturada(antes),
  })
}
