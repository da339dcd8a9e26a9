/*
 * Measures how the cost of freezing a benefit order grows with the number of people in it. The
 * preparation builds the base, one order already frozen and a second draft, and hands back a
 * function that repeats just the proposal, the freezing, the travas and the serialising. The
 * comparison sets 5,000 people against 1,000, so it is the growth that is judged and not the speed
 * of the machine.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { ajustarAoDireitoDoMes } from './ajusteAoDireito'
import { documentosDoPedido } from './blocos'
import { baseDoAcervo } from './demonstracao/pedidosDoAcervo'
import { compraDoPedido, montarPedidoBeneficio, proporCompra, propostaDeHoje } from './montar'
import { congelarPedido } from './preparo'
import type { PedidoBeneficio, PropostaDoPedido } from './tipos'
import { travasDoPedido } from './travasEAvisos'

const AUTORIA = { porUid: 'rh', porNome: 'RH', em: `${DIA_DAS_MEDIDAS}T12:00:00.000Z` }

/** Todos numa empresa só, e todos já num avulso da primeira quinzena: cada linha se confere contra outro pedido. */
async function prepararOCongelamento(pessoas: number) {
  const competencia = DIA_DAS_MEDIDAS.slice(0, 7)
  const lida = baseDoAcervo(await empresaGrande(pessoas), competencia, DIA_DAS_MEDIDAS)
  // Putting everyone under VIGILANCIA makes the order as large as the headcount. The copies leave
  // the records in lida as they were.
  const base = { ...lida, funcionarios: lida.funcionarios.map(func => ({ ...func, empresaId: VIGILANCIA })) }
  const { config } = base
  const periodo = { de: `${competencia}-01`, ate: `${competencia}-15` }
  const { propostas, direitoDe } = proporCompra(base, {
    competencia,
    beneficio: 'VR',
    empresaId: VIGILANCIA,
    operadora: 'vr',
    periodo,
  })
  const quinzena = ajustarAoDireitoDoMes(propostas[0]!, [], { direitoDe }).proposta
  const rascunho = (sequencia: number) =>
    montarPedidoBeneficio(quinzena, { sequencia, recorte: 'todos', forma: 'pix', config }, AUTORIA)
  function congelar(pedido: PedidoBeneficio, proposta: PropostaDoPedido) {
    const resultado = congelarPedido(pedido, { proposta, config }, AUTORIA)
    // A refusal stops the measurement; otherwise a run that froze nothing would count as a fast
    // one.
    if (!resultado.ok) throw new Error(resultado.motivo)
    return { pedido: { ...pedido, ...resultado.escrita.patch }, linhas: resultado.escrita.linhas! }
  }
  const pedidos = [congelar(rascunho(1), quinzena).pedido]
  const pedido = rascunho(2)
  // The draft is built outside the closure and congelar returns a new object, so each run starts
  // again from the unfrozen order 2.
  return () => {
    const congelado = congelar(pedido, propostaDeHoje(pedido, pedidos, proporCompra(base, compraDoPedido(pedido))))
    travasDoPedido({ ...congelado, pedidos })
    JSON.stringify(documentosDoPedido(congelado, { pedido }))
  }
}

/**
 * Five times the people gives a ratio near 5 when the cost grows in a straight line; quadratic
 * growth would come near 25 and break the limit of 6.
 */
export const medir: Medir = async () => ({
  nome: 'congelar um pedido de benefício: 5.000 pessoas ÷ 1.000',
  valor: await comparar(9, await prepararOCongelamento(5_000), await prepararOCongelamento(1_000)),
  limite: 6,
})
