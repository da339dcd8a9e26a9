/*
 * Answers two questions about the ISS of an invoice: how much is owed, and whether the customer
 * withholds it. issPelaLei works out the amount owed once and issRetido either passes that answer
 * on or replaces it. The rate is looked up by municipality and service item, and comIssDoCadastro
 * supplies it by adding the registered rate to the source under the same key and dimensions. That
 * has to happen before the source is handed to issPelaLei.
 */
import { respostaNao } from '@/data/base/consulta'
import type { BaseParaCalculo, LinhaDeCalculo } from '@/data/base/linhas'
import { aplicarAliquota } from '@/data/texto/numeros'
import { issDoItem, lerItemDaLc116, municipioPorIbge } from '../../fiscal/municipios'
import type { ServicosFiscais } from '../../fiscal/tipos'
import { ppmDoPercentual } from '../contas'
import type { FatosDaNota } from './fatosDaNota'
import {
  brutoInvalido,
  comoNumero,
  contaNaoFechou,
  decideOContador,
  faltaNoCadastro,
  leiDoFato,
  type RespostaDaLei,
  SEM_REGIME,
  SEM_SERVICO,
  semBrutoOuTomador,
} from './respostas'

const CHAVE = 'iss.aliquota'

/** Nestes a lei nacional manda reter (LC 116, art. 6º, § 2º); nos outros, depende de cada município. */
const ITENS_RETIDOS = ['7.10', '11.02', '17.05']

function issDevido(fatos: FatosDaNota, fonte?: BaseParaCalculo): RespostaDaLei {
  const { prestador, servico, municipioDeIncidencia } = fatos
  if (!prestador.regime) return SEM_REGIME
  if (prestador.regime === 'mei') return respostaNao('o MEI paga o ISS em valor fixo, no DAS (LC 123/2006, art. 18-A)')
  if (!servico.subitemLc116) return SEM_SERVICO
  if (prestador.regime === 'simples')
    return decideOContador(
      'no Simples, o ISS é pela alíquota efetiva da empresa, não pela do município (LC 123/2006, art. 21, §4º) — confirme com o contador',
    )
  if (!municipioDeIncidencia) return faltaNoCadastro('o município onde o ISS é devido não está na configuração fiscal')
  const lei = leiDoFato(CHAVE, fatos, fonte, {
    municipio_ibge: municipioDeIncidencia,
    subitem_lc116: servico.subitemLc116,
  })
  const aliquota = comoNumero('ISS', lei.resposta)
  if (aliquota.tipo !== 'valor') return aliquota
  const arredondamento = 'metade_para_cima'
  // Taken on the full gross, with no deductions: 2% of 10,582 cents is 211.64 and becomes 212,
  // while 10,571 gives 211.42 and becomes 211.
  const valorCentavos = aplicarAliquota(fatos.brutoCentavos, aliquota.valor, arredondamento)
  return valorCentavos === null
    ? contaNaoFechou('do ISS')
    : lei.retem(aliquota, { id: 'iss', valorCentavos, arredondamento })
}

function issRetido({ tomador, servico: { subitemLc116: item } }: FatosDaNota, devido: RespostaDaLei): RespostaDaLei {
  if (tomador.tipo === 'pessoa_fisica') return respostaNao('pessoa física não retém o ISS (LC 116, art. 6º, §2º)')
  // A refusal or a missing item is passed on as it is, so the customer's side repeats the real
  // reason. For an item outside the list, even a computed amount gives way to a question for the
  // accountant.
  if (devido.tipo === 'nao' || !item || ITENS_RETIDOS.includes(item)) return devido
  return decideOContador(`a retenção do ISS do item ${item} depende da lei do município — confirme com o contador`)
}

export function issPelaLei(fatos: FatosDaNota, fonte?: BaseParaCalculo): Record<'retido' | 'devido', RespostaDaLei> {
  // issDevido reads nothing about the customer, so the amount owed can be answered while the
  // withholding still waits for the customer's type.
  const devido = brutoInvalido(fatos) ?? issDevido(fatos, fonte)
  return { retido: semBrutoOuTomador(fatos) ?? issRetido(fatos, devido), devido }
}

/** A Base não traz o ISS dos municípios: a alíquota que o ambiente cadastrou entra como mais uma linha. */
export function comIssDoCadastro(
  fonte: BaseParaCalculo,
  config: ServicosFiscais | null,
  ibge: string | null,
  itemLc116: string | null,
): BaseParaCalculo {
  const municipio = municipioPorIbge(config, ibge)
  const item = lerItemDaLc116(itemLc116)
  // Zero stands for a rate that is not registered: no line is added, and the lookup stays without
  // an answer instead of finding an ISS of 0%.
  const pct = (municipio && issDoItem(municipio, item)) ?? 0
  if (!municipio || !item || !(pct > 0)) return fonte
  const linha: LinhaDeCalculo & { onde: string } = {
    linhaId: `campo__${CHAVE}__ambiente__${ibge}__${item}`,
    chave: CHAVE,
    dimensoes: { municipio_ibge: municipio.ibge, subitem_lc116: item },
    escopo: { tipo: 'global', id: null },
    valor: ppmDoPercentual(pct),
    unidade: 'percentual',
    vigencia: { inicio: '0001-01-01', fim: null, inicio_conferido: true, vale_sem_confirmacao_desde: null },
    situacao: 'confirmado',
    entraNoCalculo: true,
    origem: 'campo',
    fonte: null,
    onde: `config/servicos_fiscais.municipios[${ibge}]`,
  }
  // The source received is not changed; the new line goes at the end of a copy of its list.
  return { ...fonte, linhas: [...fonte.linhas, linha] }
}
