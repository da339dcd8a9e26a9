/*
 * Builds one person's benefits section of the portal: what they receive now and what was bought
 * for them over the last twelve months. The orders, a probe for older ones and the parameters in
 * config/dp are read together. Orders that pass pedidoVivo become purchases, and those purchases
 * in turn help to name the supplier of a benefit. What is received depends on temEmprego, while
 * the purchases are listed either way.
 */
import { type Beneficio, fichaMarca } from '@/beneficios/compraDeBeneficio'
import { BENEFICIOS, pedidoEmPreparo, pedidoVivo, ROTULOS_DOS_BENEFICIOS } from '@/beneficios/pedidos/estados'
import { type PedidoDaPessoa, pedidosDaPessoa } from '@/beneficios/pedidos/pedidosDaPessoa'
import { pedidosDoAmbiente } from '@/beneficios/pedidos/servidor/guarda'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import { outrosBeneficiosDoMes } from '@/beneficios/perfis/outrosBeneficios'
import { perfilEfetivo } from '@/beneficios/perfis/perfis'
import { cartoesAtivos, nomeDoSistema } from '@/beneficios/transporte/cartoes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { finalDoNumero } from '../../meu/servidor/numerosEscondidos'
import type { ParteDoPortal } from '../../meu/servidor/quemPede'

export interface BeneficioRecebido {
  nome: string
  comoFunciona: string
  fornecedora: string | null
  cartao: string | null
}

export interface CompraNoPortal {
  competencia: Mes
  codigo: Beneficio
  /**
   * Null when the benefit is bought as a single monthly amount, where a count of days would say
   * nothing.
   */
  dias: number | null
  /** A mais, ou a menos se negativo. */
  ajusteCentavos: number | null
  fornecedora: string | null
  /**
   * Null while there is no amount that can be stated as this person's own.
   */
  valorCentavos: number | null
  situacao: 'em_preparo' | 'enviado' | 'creditado'
  creditoEm: Dia | null
}

export interface BeneficiosNoPortal {
  recebe: BeneficioRecebido[]
  compras: CompraNoPortal[]
  /**
   * True when at least one order is older than the months listed here.
   */
  haMais: boolean
}

const MESES = 12

const COMO_FUNCIONA: Readonly<Record<Beneficio, string>> = {
  VT: 'Para ir e voltar do trabalho. Cai no cartão antes de o mês começar.',
  VR: 'Para as refeições dos dias de trabalho.',
  VA: 'Para as compras do mês.',
}

/** Para o freelancer não se compra vale, ainda que a ficha o marque. */
export const valesDaFicha = (ficha: Funcionario): Beneficio[] =>
  ehFreelancer(ficha) ? [] : BENEFICIOS.filter(beneficio => fichaMarca(ficha, beneficio))

/**
 * Approval is not shown as a step of its own: it still reads as in preparation. A state that
 * matches none of the tests ends as 'creditado', so the caller filters with pedidoVivo first.
 */
const situacaoDaCompra = ({ estado }: PedidoDaPessoa): CompraNoPortal['situacao'] =>
  pedidoEmPreparo({ estado }) || estado === 'aprovado' ? 'em_preparo' : estado === 'enviado' ? 'enviado' : 'creditado'

/**
 * Joins two views of the same order: daPessoa carries the person's share, and pedido is needed for
 * the credit date alone.
 */
function compra(daPessoa: PedidoDaPessoa, pedido: PedidoBeneficio): CompraNoPortal {
  const { competencia, beneficio, dias, acertoCentavos, operadoraNome, fonte, valorCentavos } = daPessoa
  const situacao = situacaoDaCompra(daPessoa)
  // A zero adjustment or an empty supplier name becomes null, so the screen has one way to tell
  // that there is nothing to show.
  return {
    competencia,
    codigo: beneficio,
    // Um vale de valor mensal compra-se como um dia só.
    dias: dias === 1 && !daPessoa.avulso ? null : dias,
    ajusteCentavos: acertoCentavos || null,
    fornecedora: operadoraNome || null,
    // O que ainda se prepara pode mudar, e a parte no total não é o valor de ninguém.
    valorCentavos: fonte === 'linhas' && daPessoa.conta ? valorCentavos : null,
    situacao,
    creditoEm: situacao === 'creditado' ? pedido.creditadoEm : null,
  }
}

export const parteDosBeneficios: ParteDoPortal<BeneficiosNoPortal> = async ({
  contexto,
  ambiente,
  ficha,
  temEmprego,
  hoje,
}) => {
  const { banco } = contexto
  const raiz = `orgs/${ambiente}`
  // With hoje at '2026-12-15', mes is '2026-12' and desde is '2026-01', eleven months back, so the
  // current month counts as one of the twelve. The query sets no upper limit, so orders for coming
  // months are listed too.
  const mes = hoje.slice(0, 7)
  const desde = mesAnterior(mes, MESES - 1)
  const leitor = pedidosDoAmbiente(banco, ambiente)
  // None of these reads needs another's result. The second asks for one document at most because
  // only its existence matters, and its '<' meets the '>=' of the first with no gap or overlap.
  const [pedidos, antigos, parametros] = await Promise.all([
    leitor.pedidos([['competencia', '>=', desde]], ficha.id),
    banco.buscar(`${raiz}/beneficios_pedidos`, {
      filtros: [
        ['pessoasIds', 'array-contains', ficha.id],
        ['competencia', '<', desde],
      ],
      limite: 1,
    }),
    banco.ler<Partial<ParametrosDoDp>>(`${raiz}/config/dp`),
  ])
  const vivos = pedidos.filter(pedidoVivo)
  // pedidosDaPessoa gets the same list that find searches, and the non-null assertion rests on
  // that.
  const compras = pedidosDaPessoa(vivos, ficha.id).map(daPessoa =>
    compra(daPessoa, vivos.find(({ id }) => id === daPessoa.pedidoId)!),
  )
  const perfil = perfilEfetivo(parametros?.perfis ?? [], ficha, mes)
  const outros = outrosBeneficiosDoMes({ perfil, func: ficha, competencia: mes, empresaNoPat: false }).itens
  const [cartaoDeTransporte] = cartoesAtivos(ficha.valeTransporte?.cartoes)
  return {
    ok: true,
    dados: {
      recebe: [
        ...(temEmprego ? valesDaFicha(ficha) : []).map((codigo): BeneficioRecebido => {
          // Only VT takes the transport card. Its supplier is then the card's system; without a
          // card it is the supplier of the first purchase with the same code, or null.
          const cartao = codigo === 'VT' ? cartaoDeTransporte : undefined
          return {
            nome: ROTULOS_DOS_BENEFICIOS[codigo],
            comoFunciona: COMO_FUNCIONA[codigo],
            fornecedora:
              (cartao && nomeDoSistema(cartao.sistema)) ?? compras.find(c => c.codigo === codigo)?.fornecedora ?? null,
            cartao: finalDoNumero(cartao?.numero),
          }
        }),
        ...(temEmprego ? outros : []).map(({ nome, referencia }) => ({
          nome,
          comoFunciona: referencia,
          fornecedora: null,
          cartao: null,
        })),
      ],
      compras,
      haMais: antigos.length > 0,
    },
  }
}
