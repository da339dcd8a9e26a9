/*
 * Generates the demonstration's field expenses, their receipt photos and the payable accounts born
 * from the approved ones. Everything is dated relative to the given day and built with the same
 * functions the real flow uses, so the records keep its shape. The five expenses cover one
 * pending, three approved and one refused; two of the approved ones are already paid. Expense and
 * account are tied by the id derived from the expense.
 */
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Posto } from '@/escalas/tipos'
import { QUEM_FATURA } from '@/faturamento/demonstracao/historia'
import { camposDaCriacao } from '../pagar/camposAGravar'
import { aprovada } from '../pagar/demonstracao/historia'
import { centroDeExemplo } from '../plano/demonstracao'
import {
  aprovarDespesaCampo,
  despesaDaDespesaCampo,
  idDoReembolso,
  montarDespesaCampo,
  montarFotoDaDespesaCampo,
  recusarDespesaCampo,
} from './despesaCampo'
import type { DespesaDeCampo } from './tipos'

/**
 * Draws the receipt as an embedded SVG, which meets the `data:image/` condition of the photo grid.
 * The encoding is needed because a raw `#`, as in the fill colour, would start a URL fragment and
 * cut the image short.
 */
const cupom = (valorCentavos: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 300" font-family="monospace" text-anchor="middle"><rect width="240" height="300" fill="#fffbeb"/><text x="120" y="90">CUPOM DE EXEMPLO</text><text x="120" y="170" font-size="28">${formatarCentavos(valorCentavos)}</text></svg>`,
  )}`

/**
 * The id comes from the type alone, so a second expense of the same type must be given another id
 * by the caller.
 */
function gasto(data: Dia, tipo: string, valorCentavos: number, descricao: string, posto?: Posto): DespesaDeCampo {
  const envio = {
    porUid: QUEM_ENTRA.supervisor.uid,
    porNome: QUEM_ENTRA.supervisor.nome,
    emISO: `${data}T04:20:00.000Z`,
  }
  const onde = { postoId: posto?.id, postoNome: posto?.nome }
  return {
    id: `gasto-${tipo}`,
    ...montarDespesaCampo({ ...envio, ...onde, data, tipo, valorCentavos, descricao, qtdFotos: 1 }),
  }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas'],
  gerar(hoje, acervo) {
    const ha = (dias: number) => somarDias(hoje, -dias)
    const decisao = { em: `${ha(3)}T13:00:00.000Z`, por: QUEM_FATURA.nome }
    const aprovado = gasto(ha(4), 'pedagio-estacionamento', 37_20, 'Pedágio da ponte, ida e volta')
    // The id is replaced after the spread because the pending fuel expense already uses
    // `gasto-combustivel`.
    const pago = {
      ...gasto(ha(12), 'combustivel', 210_00, '35 litros no carro da ronda'),
      id: 'gasto-combustivel-pago',
    }
    const noPosto = acervo<Posto>('postos')[0]
    const doPosto = gasto(ha(9), 'servico-emergencial', 150_00, 'Chaveiro para o cadeado do portão', noPosto)
    // Points the expense at the same account id that `conta` computes below; the two must keep
    // deriving it alike.
    const aprovacao = (de: DespesaDeCampo) => aprovarDespesaCampo({ ...decisao, despesaId: idDoReembolso(de.id) })
    const gastos = [
      gasto(ha(1), 'combustivel', 180_00, '30 litros no carro da ronda'),
      { ...aprovado, ...aprovacao(aprovado) },
      { ...pago, ...aprovacao(pago) },
      { ...doPosto, ...aprovacao(doPosto) },
      {
        ...gasto(ha(5), 'outro', 64_90, 'Jantar'),
        ...recusarDespesaCampo({ ...decisao, motivo: 'A refeição já é coberta pelo vale.' }).patch,
      },
    ]
    // The cost centre passed here reaches only accounts without a post: for `doPosto`, the post
    // takes its place.
    const conta = (de: DespesaDeCampo, em: Dia, jaPaga?: { em: Dia }) => {
      const id = idDoReembolso(de.id)
      const campos = despesaDaDespesaCampo(de, { ...decisao, em, centroCustoId: centroDeExemplo('frota') })
      const criacao = camposDaCriacao({ op: 'criar', id, campos, jaPaga }, QUEM_FATURA.uid)
      return documento('despesas', aprovada({ id, empresaId: VIGILANCIA, ...criacao } as Despesa, hoje))
    }
    // Each expense yields itself and one photo, matching its `qtdFotos` of 1: ten documents, plus
    // the three accounts.
    return [
      ...gastos.flatMap(({ id, porUid, porNome, em, valorCentavos }, i) => [
        documento('despesas_campo', gastos[i]!),
        documento('despesas_campo_fotos', {
          id: `foto-${id}`,
          ...montarFotoDaDespesaCampo({
            despesaCampoId: id,
            dataUrl: cupom(valorCentavos),
            emISO: em,
            porUid,
            porNome,
          }),
        }),
      ]),
      conta(aprovado, somarDias(hoje, 4)),
      conta(pago, ha(2), { em: ha(2) }),
      conta(doPosto, ha(2), { em: ha(2) }),
    ]
  },
}
