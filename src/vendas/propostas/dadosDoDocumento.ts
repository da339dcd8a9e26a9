import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { type FamiliaDoCargo, familiaDoCargo } from '@/faturamento/tributos/familias'
import { compararRegimes, type RegimeComparado } from '@/faturamento/tributos/tributosDoRegime'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import type { DadosDaProposta } from '../apresentacao/tipos'
import { regimeDoPreco } from '../precos/parametros'
import type { ResultadoDoPreco } from '../precos/tipos'
import type { CamadaDeTextos } from './camadas'
import { hostPublico, valoresDosCampos } from './campos'
import { diasDeValidade } from './papelEnviado'
import type { PrecoDaProposta } from './precoDaProposta'
import { textosDaProposta } from './textosDaProposta'
import type { DadosDoDocumento, IndicadoresMedidos, MarcaDaProposta, Proposta, TextosDaProposta } from './tipos'

export const SEM_NUMERO = 'rascunho'

export const cargosDaProposta = ({ itens }: Pick<Proposta, 'itens'>): string[] =>
  itens.flatMap(({ cargo }) => cargo?.trim() || [])

/** Quanto cada regime levaria destas funções; nada enquanto nenhuma foi escolhida. */
export function regimesDaProposta(
  proposta: Pick<Proposta, 'itens'>,
  { diaDaProposta, anoDeVigencia, receitaAnualCentavos }: ParametrosDoPreco,
  baseLegal?: BaseParaCalculo,
): RegimeComparado[] {
  const familias: FamiliaDoCargo[] = cargosDaProposta(proposta).map(familiaDoCargo)
  if (!familias.length) return []
  const doAno = `${anoDeVigencia}-01-01`
  const dia = diaDaProposta! > doAno ? diaDaProposta! : doAno
  return compararRegimes(familias, undefined, { dia, receitaAnualCentavos }, baseLegal)
}

const comNome = <T extends { nome?: string }>(valor: T | null | undefined): T | null =>
  valor?.nome?.trim() ? valor : null

/** O endereço da página do cliente, sem o "https://"; nulo quando não se lê, ou só serve a quem está na rede do servidor. */
function hostDoPortal(endereco: string | null | undefined): string | null {
  if (!endereco) return null
  try {
    return hostPublico(new URL(endereco).host)
  } catch {
    console.warn('proposta: endereço do portal ilegível')
    return null
  }
}

interface Fontes {
  proposta: Proposta
  clienteNome?: string
  preco: PrecoDaProposta
  /** Já com os da empresa, os do modelo e os da proposta. */
  textos: CamadaDeTextos
  indicadores: IndicadoresMedidos | null
  regimes: readonly RegimeComparado[]
  enderecoDoPortal: string | null | undefined
  hoje: Dia
}

/** O que o papel e a apresentação dizem da proposta como ela está agora. */
export function dadosDoDocumento(fontes: Fontes): DadosDoDocumento {
  const { proposta, clienteNome, preco, textos, indicadores, regimes, enderecoDoPortal, hoje } = fontes
  const calculado = preco.parametros.modoTributo === 'calculado'
  const declarado = calculado && regimes.find(({ regime }) => regime === regimeDoPreco(preco.parametros))
  return {
    numero: proposta.numero || SEM_NUMERO,
    clienteNome: clienteNome || proposta.clienteNome || 'Cliente',
    local: proposta.local,
    abertura: proposta.abertura,
    validadeDias: diasDeValidade(proposta.validadeDias),
    prazoContratoMeses: proposta.prazoContratoMeses,
    inicioVigencia: proposta.inicioVigencia,
    observacao: proposta.observacao,
    emitidaEm: hoje,
    indicadores,
    assinante: comNome(proposta.assinante),
    supervisor: comNome(proposta.supervisor),
    convencao: comNome(proposta.convencao),
    descontoCentavos: preco.negociacao.descontoCentavos,
    porAno: preco.porAno,
    regimeDeclarado: declarado ? declarado.rotulo : null,
    textos: textos.textos,
    ocultos: textos.ocultos,
    portal: hostDoPortal(enderecoDoPortal),
  }
}

/** O que os slides e o papel leem: a proposta, o preço e os textos com os campos preenchidos. */
export function composicaoDoDocumento(
  d: DadosDoDocumento,
  r: ResultadoDoPreco,
  marca: Pick<MarcaDaProposta, 'empresa'> & { cor?: string | null; logoDataUrl?: string | null },
): { dados: DadosDaProposta; T: TextosDaProposta } {
  const valores = valoresDosCampos(d, marca)
  return {
    dados: { d, r, marca: { cor: marca.cor ?? null, logoDataUrl: marca.logoDataUrl ?? '' }, valores },
    T: textosDaProposta(d.textos, d.ocultos, valores),
  }
}
