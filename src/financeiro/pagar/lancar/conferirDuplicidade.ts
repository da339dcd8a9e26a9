import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto, palavras } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { type Despesa, type LancamentoDaDespesa, vencimentoDaDespesa } from '../../despesa'

export interface AvisoDoLancamento {
  tipo: 'duplicata' | 'anomalia'
  despesaId?: string
  texto: string
}

const LANCAMENTOS_PARA_UM_PADRAO = 3
const FATOR_DA_ANOMALIA = 3

const IDENTIDADES: ((conta: LancamentoDaDespesa) => string | undefined)[] = [
  ({ fornecedorId }) => fornecedorId,
  ({ fornecedorDocumento }) => limparDocumento(fornecedorDocumento),
  ({ fornecedorNome }) => normalizarTexto(fornecedorNome).trim(),
]

/** Decide a identidade mais forte que as duas contas têm. */
function mesmoFornecedor(uma: LancamentoDaDespesa, outra: LancamentoDaDespesa): boolean {
  const identidade = IDENTIDADES.find(de => de(uma) && de(outra))
  return !!identidade && identidade(uma) === identidade(outra)
}

/** "000.123" e "123" são a mesma nota. */
const referenciaDe = ({ referencia }: LancamentoDaDespesa) => palavras(referencia).join('').replace(/^0+/, '')

function duplicata(nova: LancamentoDaDespesa, candidatas: readonly Despesa[]): AvisoDoLancamento | null {
  const mesmaReferencia = (outra: Despesa) => !!referenciaDe(nova) && referenciaDe(outra) === referenciaDe(nova)
  const mesmoBoleto = ({ valorCentavos, dataVencimento }: Despesa) =>
    !!dataVencimento && dataVencimento === nova.dataVencimento && valorCentavos === nova.valorCentavos
  const outra = candidatas.find(uma => mesmaReferencia(uma) || mesmoBoleto(uma))
  if (!outra) return null
  const nome = outra.fornecedorNome || outra.descricao
  const paga = outra.status === 'Pago'
  const valor = formatarCentavos(outra.valorCentavos)
  const data = diaBr(vencimentoDaDespesa(outra))
  const texto = mesmaReferencia(outra)
    ? `Já existe um lançamento de ${nome} com a MESMA referência nº ${outra.referencia} (${valor}, venc. ${data}${paga ? ', JÁ PAGO' : ''}). Confira antes de gravar — pagar duas vezes é o erro mais caro deste módulo.`
    : `Já existe um lançamento de ${nome} com o MESMO valor (${valor}) e o MESMO vencimento (${data})${paga ? ' — e JÁ PAGO' : ''}. Se for outra conta de verdade, siga; se for o mesmo boleto por outro caminho, não grave.`
  return { tipo: 'duplicata', despesaId: outra.id, texto }
}

function anomalia({ valorCentavos }: LancamentoDaDespesa, candidatas: readonly Despesa[]): AvisoDoLancamento | null {
  const valores = candidatas.flatMap(uma => (uma.valorCentavos > 0 ? uma.valorCentavos : [])).sort((a, b) => a - b)
  const n = valores.length
  if (n < LANCAMENTOS_PARA_UM_PADRAO) return null
  const mediana = Math.round((valores[(n - 1) >> 1]! + valores[n >> 1]!) / 2)
  if (valorCentavos < mediana * FATOR_DA_ANOMALIA) return null
  const texto = `Este valor (${formatarCentavos(valorCentavos)}) está ${Math.round(valorCentavos / mediana)}× acima do típico deste fornecedor (${formatarCentavos(mediana)} em ${n} lançamentos). Pode ser legítimo — só confira se não sobrou um zero.`
  return { tipo: 'anomalia', texto }
}

/** Avisa, e nunca impede. */
export function conferirDuplicidade(pedido: {
  nova: LancamentoDaDespesa
  existentes: readonly Despesa[]
  editandoId?: string
}): AvisoDoLancamento[] {
  const { nova, existentes, editandoId } = pedido
  if (!(nova.valorCentavos > 0)) return []
  const candidatas = existentes.filter(
    outra => outra.status !== 'Cancelada' && outra.id !== editandoId && mesmoFornecedor(nova, outra),
  )
  return [duplicata(nova, candidatas), anomalia(nova, candidatas)].filter(aviso => aviso !== null)
}
