/*
 * Works out what stands between an order and its approval. Locks come from missing or wrong data
 * and from exceeded entitlement, and have to be resolved; notices only need someone to acknowledge
 * them. Both are computed afresh from the order, its lines and the orders of this month and the
 * one before, with nothing stored here. An acknowledgement is matched by key and text, so the
 * wording of a notice is part of its identity: changing a sentence makes people acknowledge it
 * again. The counts of locks and unacknowledged notices then become the sentence shown before
 * sending to approval.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { mesAnterior } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { ajustesDosArquivos } from '../operadoras/arquivos/arquivosDoMes'
import { diaDoMesDeUso } from '../operadoras/arquivos/posicional'
import { dadosDaOperadoraDaEmpresa } from '../operadoras/dadosDaEmpresa'
import { diaDoCreditoVR } from '../operadoras/vr/previaDoArquivo'
import { parametrosDoPedidoBeneficio } from '../parametros/parametrosDoPedidoBeneficio'
import type { BaseDoPedido } from './baseDoPedido'
import { conferirDireito, outrosPedidosDaPessoa, textoDaTravaDoDireito } from './direito'
import { pedidoPaga } from './estados'
import { razoesPorExtenso } from './foraDoPedido'
import { checarValoresDasLinhas } from './linhas'
import { textoDoPedidoAntigo } from './preparo'
import type { DiferencaDoCongelamento } from './proposta'
import type { AvisoDoPedido, CabecalhoDoPedido, LinhasDoPedido, PedidoBeneficio, TravaDoPedido } from './tipos'

/**
 * `pedidos` serves two comparisons: what a person already has in other orders, and last month's
 * total.
 */
interface PedidoConferido {
  pedido: CabecalhoDoPedido
  linhas: Pick<LinhasDoPedido, 'linhas' | 'foraDoPedido'>
  /** Os do mês e os do anterior, como estão hoje. */
  pedidos: readonly PedidoBeneficio[]
}

export function travasDoPedido({ pedido, linhas: { linhas }, pedidos }: PedidoConferido): TravaDoPedido[] {
  const outrosDe = outrosPedidosDaPessoa(pedido, pedidos)
  // Returning an empty list drops the person, since `flatMap` flattens it away; a line gives at
  // most one lock.
  const doDireito = linhas.flatMap((linha): TravaDoPedido | [] => {
    const { funcionarioId, nome } = linha
    const outros = outrosDe(funcionarioId)
    // Comes before the entitlement check because orders whose figures are unknown leave nothing
    // reliable to add up. This lock carries no `funcionarioId`, so it is not offered for release
    // as the entitlement one is.
    if (outros.desconhecidos.length)
      return { chave: `pedido-antigo-${funcionarioId}`, texto: textoDoPedidoAntigo(nome, outros.desconhecidos) }
    const veredicto = conferirDireito(linha, pedido.beneficio, outros)
    // `passou` means the entitlement was exceeded; a valid release lifts the lock without changing
    // the figures.
    if (!veredicto.passou || veredicto.liberado) return []
    const texto = textoDaTravaDoDireito(nome, veredicto, { ...pedido, outros: outros.pedidos })
    return { chave: `direito-${funcionarioId}`, texto, funcionarioId }
  })
  const semOperadora = {
    chave: 'sem-operadora',
    texto:
      'O pedido não tem fornecedora. Para resolver: cancele-o e monte de novo, com a fornecedora da empresa escolhida.',
  }
  // The number in `valor-0`, `valor-1` is just the position in the list: once the first is solved,
  // the second takes its key.
  return [
    ...(pedido.operadora ? [] : [semOperadora]),
    ...checarValoresDasLinhas(linhas).map((texto, i) => ({ chave: `valor-${i}`, texto })),
    ...doDireito,
  ]
}

const NOMES_NO_AVISO = 6

/** O aviso sobre algumas pessoas, se houver alguma: o texto cita as primeiras, e `pessoas` leva todas. */
export function avisoDePessoas(
  chave: string,
  frase: string,
  pessoas: readonly [nome: string, detalhe: string][],
): AvisoDoPedido[] {
  // An empty list instead of null lets callers spread the result straight into theirs.
  if (!pessoas.length) return []
  const itens = pessoas.map(([nome, detalhe]) => `${nome} — ${detalhe}`)
  // With 8 people, 6 are cited and the text ends in "; e mais 2 pessoa(s)".
  const resto = itens.length > NOMES_NO_AVISO ? `; e mais ${itens.length - NOMES_NO_AVISO} pessoa(s)` : ''
  // Only the cited version loses the "Para resolver" advice and the final dot, so the items join
  // with semicolons; `pessoas` keeps the full sentences.
  const citados = itens.slice(0, NOMES_NO_AVISO).map(item => item.split('. Para resolver')[0]!.replace(/\.$/, ''))
  return [
    { chave, texto: `${frase} (${itens.length}): ${citados.join('; ')}${resto}.`, pessoas: itens, assunto: frase },
  ]
}

function variacaoDoMes({ pedido, pedidos }: PedidoConferido, config: ParametrosDoDp): AvisoDoPedido[] {
  const mes = mesAnterior(pedido.competencia)
  // One-off orders and hand-picked selections do not cover everyone, so their totals say nothing
  // against a whole month.
  if (pedido.avulso || pedido.recorte !== 'todos') return []
  // The key begins with the month, so swapping that prefix finds the same purchase a month
  // earlier. Several orders can share a key, the first and its complements, hence the sum.
  const anterior = pedidos
    .filter(outro => outro.chave === mes + pedido.chave.slice(mes.length) && !outro.avulso && pedidoPaga(outro))
    .reduce((soma, { totais }) => soma + totais.totalCentavos, 0)
  // From 100000 to 112000 centavos gives 12. With no previous total the division yields no usable
  // number, which is why the next line tests `anterior` before comparing; a change equal to the
  // limit gives no notice.
  const pct = ((pedido.totais.totalCentavos - anterior) * 100) / anterior
  if (!anterior || Math.abs(pct) <= parametrosDoPedidoBeneficio(config).variacaoAvisoPct) return []
  const texto = `O total ficou ${formatarPercentual(Math.abs(pct), 1)} ${pct > 0 ? 'acima' : 'abaixo'} do de ${mesBr(mes)} (${formatarCentavos(anterior)} → ${formatarCentavos(pedido.totais.totalCentavos)}).`
  return [{ chave: 'variacao', texto }]
}

type Ajustes = Pick<BaseDoPedido, 'config' | 'empresas'>

/** Vale o dia que o arquivo vai levar: sem nada digitado, ele já é mais tarde que o limite de fábrica. */
function creditoDepoisDoLimite(
  { operadora, empresaId, competencia, datas }: CabecalhoDoPedido,
  { config, empresas }: Ajustes,
) {
  if (operadora !== 'vr' || !datas) return []
  const empresa = dadosDaOperadoraDaEmpresa({ ...ajustesDosArquivos(config, empresas), empresaId })
  const dia = diaDoCreditoVR(empresa.ok ? empresa.dados : {})
  // A credit on the limit day itself is still in time.
  if (diaDoMesDeUso(competencia, dia) <= datas.creditoAte) return []
  const texto = `O arquivo da VR pede o crédito no dia ${dia}, depois do limite de ${diaBr(datas.creditoAte)} (${datas.fonteDoCredito}).`
  return [{ chave: 'dia-do-credito', texto }]
}

export function avisosDoPedido(
  conferido: PedidoConferido & Ajustes & { diferencas: readonly DiferencaDoCongelamento[] },
): AvisoDoPedido[] {
  const { pedido, linhas, pedidos, diferencas, config } = conferido
  const outrosDe = outrosPedidosDaPessoa(pedido, pedidos)
  // Same check as in `travasDoPedido`, read for another answer: `valorAcima` leads to a notice,
  // not a lock.
  const acima = linhas.linhas.flatMap((linha): [string, string][] => {
    const { valorAcima, passouCentavos } = conferirDireito(linha, pedido.beneficio, outrosDe(linha.funcionarioId))
    return valorAcima ? [[linha.nome, `${formatarCentavos(passouCentavos)} a mais`]] : []
  })
  // Each difference text starts with the name and two more characters, cut off because
  // `avisoDePessoas` puts the name in front again. For people left out, the sentence is replaced
  // by the reasons, while `pessoas` still lists the names.
  return [
    ...avisoDePessoas('valor-acima', 'Dentro dos dias de direito, mas acima do valor do mês', acima),
    ...avisoDePessoas(
      'diferencas',
      'O cadastro mudou depois do congelamento; refaça a conferência para levar os dados de hoje',
      diferencas.map(({ nome, texto }) => [nome, texto.slice(nome.length + 2)]),
    ),
    ...avisoDePessoas(
      'fora-do-pedido',
      'Ficaram fora deste pedido',
      linhas.foraDoPedido.map(({ nome, motivo }) => [nome, motivo]),
    ).map(aviso => ({
      ...aviso,
      texto: `${aviso.assunto} (${linhas.foraDoPedido.length}): ${razoesPorExtenso(linhas.foraDoPedido)}.`,
    })),
    ...variacaoDoMes(conferido, config),
    ...creditoDepoisDoLimite(pedido, conferido),
  ]
}

/** O ciente vale para o que se leu: se o aviso passou a dizer outra coisa, pede outro. */
export const avisosSemCiente = ({ cientes }: Pick<CabecalhoDoPedido, 'cientes'>, avisos: readonly AvisoDoPedido[]) =>
  avisos.filter(
    ({ chave, texto, soSeLe }) => !soSeLe && !cientes.some(ciente => ciente.chave === chave && ciente.texto === texto),
  )

/** Nulo quando nada segura o pedido. */
export function faltaParaAAprovacao(travas: number, semCiente: number): string | null {
  // Zero counts leave false in the list and are filtered out: 2 locks and 0 notices give only
  // "resolva 2 trava(s)".
  const faltas = [travas > 0 && `resolva ${travas} trava(s)`, semCiente > 0 && `dê ciente em ${semCiente} aviso(s)`]
  return travas || semCiente ? `Para mandar à aprovação: ${faltas.filter(Boolean).join(' e ')}.` : null
}
