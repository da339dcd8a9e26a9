/*
 * Runs the finance checkup for one person at a time over records read once for the whole ambiente.
 * The reading goes out in parallel and comes back in the shape the checkup takes, with the
 * companies beside it. The function that `ler` returns works out which companies the person
 * reaches, hands the checkup filters built from that, and turns its items into findings, so the
 * checkup runs again for each person.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { pedidosDoAmbiente } from '@/beneficios/pedidos/servidor/guarda'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import type { Fatura } from '@/faturamento/tipos'
import { idsDosCaixas } from '@/financeiro/checkup/pendenciasDaDespesa'
import {
  buscasDoCheckup,
  conferirFinanceiro,
  type LoteDaFolha,
  type RegistrosDoCheckup,
} from '@/financeiro/checkup/registrosDoCheckup'
import type { SessaoDeConciliacao } from '@/financeiro/conciliacao/casar/tipos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { lerTitulosDoPeriodo } from '@/financeiro/periodo/servidor/lerTitulosDoPeriodo'
import { planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { reguasDoSetor } from '../../reguas'
import type { Fonte, ItemAchado } from '../achados'

/** O que a tela do checkup lê, do ambiente inteiro. */
export async function lerRegistrosDoCheckup(banco: Banco, ambiente: string, hoje: Dia) {
  const raiz = `orgs/${ambiente}`
  // The periods of the queries come from here, all counted from the same `hoje`.
  const buscas = buscasDoCheckup(hoje)
  const [titulos, empresas, contas, parametros, antigas, sessoes, lotes, pedidos] = await Promise.all([
    lerTitulosDoPeriodo(banco, ambiente, buscas.titulos),
    banco.buscar<Empresa>(`${raiz}/empresas`),
    banco.buscar<ContaFinanceira>(`${raiz}/contas_financeiras`),
    banco.ler<ParametrosDoDp>(`${raiz}/config/dp`),
    banco.buscar<Fatura>(`${raiz}/faturas`, { filtros: [buscas.antigasDesde, buscas.antigasAte] }),
    banco.buscar<SessaoDeConciliacao>(`${raiz}/conciliacoes`, { filtros: [buscas.sessoes] }),
    banco.buscar<LoteDaFolha>(`${raiz}/folha_pedidos`, { filtros: [buscas.lotes] }),
    pedidosDoAmbiente(banco, ambiente).pedidos(buscas.pedidos),
  ])
  // An ambiente without `config/dp` still gets a checkup: `fechadoAte` becomes null and the plan
  // of accounts is built from undefined.
  const registros: RegistrosDoCheckup = {
    ...titulos,
    contexto: {
      hoje,
      fechadoAte: parametros?.fechadoAte ?? null,
      empresas,
      categorias: planoDeContasEfetivo(parametros?.categoriasFinanceiras),
      caixas: idsDosCaixas(contas),
    },
    antigas,
    sessoes,
    lotes,
    pedidos,
  }
  return { registros, empresas }
}

/** O mesmo checkup da tela, sobre o que cada um alcança. */
export const checkupDoFinanceiro: Fonte = {
  nome: 'Checkup do financeiro',
  reguas: reguasDoSetor('financeiro'),
  async ler(banco, ambiente, hoje) {
    const [{ registros, empresas }, base] = await Promise.all([
      lerRegistrosDoCheckup(banco, ambiente, hoje),
      baseDoAmbiente(banco, ambiente),
    ])
    return alcanca => {
      const suas = new Set(alcanca('empresas', empresas).map(({ id }) => id))
      // Equal sizes mean the person reaches every company, and then nothing is dropped, not even a
      // record whose `empresaId` matches no company in the list. With 2 of 3 companies, such a
      // record is left out.
      const todas = suas.size === empresas.length
      const { itens } = conferirFinanceiro(
        registros,
        {
          // A record with no company is kept for everyone. Invoices don't follow this rule: they
          // go through `alcanca` itself.
          daEmpresa: lista => lista.filter(({ empresaId }) => todas || !empresaId || suas.has(empresaId)),
          faturas: faturas => alcanca('faturas', faturas),
        },
        base,
      )
      return itens.flatMap(({ chave, texto, acao, gravidade, quantos, valorCentavos, partes }): ItemAchado[] => {
        // The part before the first colon names the regua: a key 'folha:x' gives
        // 'financeiro.folha', and a key without a colon is used whole.
        const reguaId = `financeiro.${chave.split(':')[0]}`
        // Uma a uma: quem dispensa as de hoje ainda é cobrado pela que aparecer amanhã.
        if (partes)
          return partes.map(({ id, desde, ...parte }) => ({
            ...parte,
            reguaId,
            gravidade,
            chave: id,
            // O dia de uma conta que ainda vai vencer não diz desde quando ela está por arrumar.
            ...(desde && desde <= hoje && { desde }),
          }))
        // An item without parts becomes a single finding. The comparisons with undefined let a
        // count or value of 0 through, which a plain truth test would drop.
        return [
          {
            reguaId,
            chave,
            texto: acao ? `${texto}. ${acao}` : texto,
            gravidade,
            ...(quantos !== undefined && { quantos }),
            ...(valorCentavos !== undefined && { valorCentavos }),
          },
        ]
      })
    }
  },
}
