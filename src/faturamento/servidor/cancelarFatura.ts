import { recusarSe } from '@nuvem/comum/erros'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { faturaCancelada, faturaEmAberto } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { carimbosDoTitulo } from '@/financeiro/conciliacao/casar/carimbos'
import { reabrirLinhasDe } from '@/financeiro/conciliacao/casar/servidor/reabrirLinhas'
import { montarExclusao } from '@/financeiro/lixeira/exclusaoDoLancamento'
import { estornarNoCaixa } from '@/financeiro/servidor/caixaNaMesa'
import { recusaDoCancelamento } from '../aprovar/recusaDoCancelamento'
import type { Quem } from '../aprovar/tipos'
import type { AcompanhamentoDaCobranca } from '../cobrar/pausaDaCobranca'
import { creditoDaFatura, recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import type { Medicao } from '../medir/tipos'
import type { Fatura, NotaFiscalServico } from '../tipos'
import { conferirORecebido, exigirAcao, type FaturaNaMesa, gravarFatura } from './faturaNaMesa'

async function devolverMedicoes({ t, ator, raiz, fatura }: FaturaNaMesa): Promise<boolean> {
  if (!fatura.medicaoId) return false
  const medicoes = await t.buscar<Medicao>(`${raiz}/medicoes`, { filtros: [['faturaGeradaId', '==', fatura.id]] })
  for (const { id, faturaGeradaId, ...medicao } of medicoes) {
    const volta = {
      status: 'Fechada',
      faturasCanceladas: [...new Set([...(medicao.faturasCanceladas ?? []), faturaGeradaId])],
    }
    t.gravar(`${raiz}/medicoes/${id}`, { ...medicao, ...volta, atualizadoEm: new Date() })
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'medicoes',
      docId: id,
      antes: { status: medicao.status },
      depois: volta,
    })
  }
  return medicoes.length > 0
}

/**
 * As notas de crédito não passam sozinhas à fatura seguinte: quem mediu de novo pode já as ter descontado. As da que já estava cancelada
 * podem estar na que a substituiu.
 */
function avisoDoCredito(fatura: Fatura): string {
  const creditoCentavos = faturaCancelada(fatura) ? 0 : creditoDaFatura(fatura)
  return creditoCentavos
    ? ` A fatura tinha ${formatarCentavos(creditoCentavos)} em notas de crédito: se outra sair no lugar dela, lance-as de novo.`
    : ''
}

/** O que o extrato trouxe volta à fila da conciliação, que pergunta por ele; do que se digitou, mais ninguém pergunta. */
function avisoDoRecebido(fatura: Fatura): string {
  const doExtrato = carimbosDoTitulo(fatura).map(({ contaId }) => contaId)
  const digitados = recebimentosDaFatura(fatura).filter(
    ({ contaBancariaId }) => !doExtrato.some(contaId => !contaId || contaId === contaBancariaId),
  )
  const recebidoCentavos = somaDe(digitados, um => um.valorCentavos)
  return recebidoCentavos
    ? ` Os ${formatarCentavos(recebidoCentavos)} que ela tinha recebido saíram das contas: se pagam a que sai no lugar dela, lance-os nela.`
    : ''
}

/** A que sai no lugar dela nasce sem o que se combinou, e a cobrança automática não esperaria pelo dia. */
async function avisoDaPromessa({ t, raiz, fatura }: FaturaNaMesa): Promise<string> {
  const { promessaPara } = (await t.ler<AcompanhamentoDaCobranca>(`${raiz}/faturas_cobranca/${fatura.id}`)) ?? {}
  return faturaEmAberto(fatura) && promessaPara && promessaPara >= hoje()
    ? ` O cliente prometeu pagá-la em ${diaBr(promessaPara)}: se outra sair no lugar dela, anote-o nessa.`
    : ''
}

/** Responde o que acrescentar ao aviso de que a fatura já não vale. */
export async function cancelarFatura(
  mesa: FaturaNaMesa,
  exclusao: boolean,
  motivo: string,
  autor: Quem,
  recebidoVistoCentavos?: number,
): Promise<string> {
  const { t, ator, raiz, fatura, travas } = mesa
  if (exclusao) exigirAcao(ator, 'excluir')
  const notas = await t.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, { filtros: [['faturaId', '==', fatura.id]] })
  recusarSe(recusaDoCancelamento(fatura, exclusao, { ...travas, notas }))
  conferirORecebido(fatura, recebidoVistoCentavos)
  if (!exclusao) {
    await reabrirLinhasDe(mesa, fatura)
    // O mesmo dinheiro, lançado na fatura que sai no lugar dela, estaria duas vezes na gaveta.
    await estornarNoCaixa(t, ator, { faturaId: fatura.id }, `fatura ${fatura.numero ?? 'sem número'} cancelada`)
  }
  const daPromessa = await avisoDaPromessa(mesa)
  const devolveu = await devolverMedicoes(mesa)
  const ato = { em: agoraEmISO(), por: autor.nome, motivo }
  gravarFatura(mesa, {
    status: 'Cancelada',
    // Excluir uma já cancelada não a faz voltar aos saldos do intervalo.
    canceladaEm: fatura.cancelamento?.em ?? ato.em,
    ...(exclusao
      ? {
          clienteId: undefined,
          exclusao: montarExclusao({
            ...ato,
            porUid: autor.uid,
            statusAnterior: fatura.status,
            clienteId: fatura.clienteId ?? null,
          }),
        }
      : { cancelamento: ato, conciliacao: undefined, conciliacoesAnteriores: undefined }),
  })
  return `${devolveu ? ' A medição dela voltou a aguardar fatura.' : ''}${avisoDoRecebido(fatura)}${avisoDoCredito(fatura)}${daPromessa}`
}
