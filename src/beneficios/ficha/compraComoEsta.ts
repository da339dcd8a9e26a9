/*
 * Works out a person's monthly purchase from what is on screen, without waiting for a save. The
 * edited record and assignments are fed to the same base builder the order uses, the person is
 * placed in the contract of that month, and the purchase is calculated with that month's settings.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { fichaComoEsta, lotacoesComoEstao } from '@/cadastro/ficha/fichaComoEsta'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import type { ReguaSindical } from '@/convencoes/regua/registro'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularCompraDoMes, type OpcoesDaCompra } from '../compraDeBeneficio'
import { montarBaseDoPedido, type RegistrosDoPedido } from '../pedidos/baseDoPedido'
import { lugarNoMes } from '../pedidos/lugarNoMes'

type DaPessoa = Pick<RegistrosDoPedido, 'ferias' | 'ocorrencias' | 'zeradas'> &
  Pick<OpcoesDaCompra, 'efeitos' | 'dizMotivosDeSaude'> & { regua: ReguaSindical | null }

/** O que o pedido do mês vai comprar para a pessoa, se a ficha e a escala se salvarem como estão na tela. */
export function compraComoEsta(
  ficha: FichaAberta,
  competencia: Mes,
  { regua, efeitos, dizMotivosDeSaude, ...registros }: DaPessoa,
  baseLegal: BaseParaCalculo,
) {
  // Companies, employees and reasons go in empty: the person is passed directly to the calculation
  // below.
  const base = montarBaseDoPedido(
    {
      ...registros,
      config: [ficha.parametros],
      postos: ficha.postos,
      escalas: lotacoesComoEstao(ficha),
      sindicatos: regua?.sindicatos ?? [],
      instrumentos: regua?.instrumentos ?? [],
      empresas: [],
      funcionarios: [],
      motivos: [],
    },
    hoje(),
    baseLegal,
  )
  const pessoa = noContratoDoMes(fichaComoEsta(ficha), competencia)
  // Settings are taken for the purchased month, so a change that starts then already counts, and
  // the returned discount comes from the same version.
  const { config } = base.noMes(competencia)
  const lugar = lugarNoMes(base, pessoa, competencia)
  // Without a union rule from the caller the option stays null, whatever `lugarNoMes` found.
  const opcoes = { ...lugar, efeitos, dizMotivosDeSaude, hoje: base.hoje, regua: regua && lugar.regua }
  return { compra: calcularCompraDoMes(pessoa, config, opcoes, baseLegal), vtDescontoPct: config.vtDescontoPct }
}
