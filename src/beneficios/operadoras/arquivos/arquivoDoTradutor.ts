/*
 * Decides whether an approved order may leave as a file in a translator's layout, and puts the
 * reason into words when it may not. The frozen lines are first checked against the approved
 * version and total, then the layout is looked up, and only after that is the file generated and
 * its sum compared. Refusals start from one shared empty result, so the file is handed over only
 * on the last path, with no block left. With no translator at all the answer is null.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { checarValoresDasLinhas } from '../../pedidos/linhas'
import type { CabecalhoDoPedido, ForaDoPedido, LinhasDoPedido } from '../../pedidos/tipos'
import { valorNoCartao } from '../../pedidos/valorDaLinha'
import { dadosDaOperadoraDaEmpresa } from '../dadosDaEmpresa'
import type { DestinoNosParametros } from '../destinoEmParametros'
import { acharLayout } from '../planilhas/layouts'
import { conferirArquivoDoPedido, totalNosCartoes } from './arquivoDoPedido'
import { ehLeiauteProprio } from './gerarArquivoDaOperadora'
import { soAsFrases } from './pessoa'
import { fraseDaSomaDiferente } from './somaLidaDeVolta'
import type { AjustesDosArquivos, ArquivoDoMes } from './tipos'
import { acharTradutor, homologacaoDoTradutor, type Tradutor, tradutoresDoPedido } from './tradutores'

export interface ArquivoDoTradutor {
  tradutor: Tradutor
  canal: Tradutor['canal']
  totalPedidoCentavos: number
  homologacao: ReturnType<typeof homologacaoDoTradutor>
  cnpj: string
  /**
   * Holds both the zero-value lines, which don't stop the file, and the people the generator
   * refused, who do when they have value.
   */
  fora: ForaDoPedido[]
  bloqueios: string[]
  /**
   * Where to fix the first block that points to a field; null when the refusal came before
   * generation or no reason has a destination.
   */
  destino: DestinoNosParametros | null
  /** Só quando `bate`: nada pela metade chega à operadora. */
  arquivo: ArquivoDoMes | null
  /**
   * Can be above zero while `arquivo` is null: a file that was generated and then refused still
   * reports its sum.
   */
  totalArquivoCentavos: number
  bate: boolean
  avisos: string[]
  prova: string
}

interface Opcoes extends AjustesDosArquivos {
  catalogo?: readonly Tradutor[]
  /**
   * An id that matches no translator of this order falls back to the first one in the list.
   */
  tradutorId?: string | null
  agora: Date
}

function linhasQueNaoSaoAsAprovadas(
  { linhasVersao, totais }: CabecalhoDoPedido,
  { versao, linhas }: LinhasDoPedido,
): string[] {
  // The sum is redone from the lines, not taken from the header, and compared to the cent: 20680
  // against an approved 20681 stops the order.
  const soma = totalNosCartoes(linhas)
  const aprovado = totais?.totalCentavos
  // An empty list lets the order go on. A missing approved total also differs from the sum, so it
  // blocks, with "um total ilegível" in place of the amount.
  return soAsFrases([
    ...checarValoresDasLinhas(linhas),
    versao !== linhasVersao &&
      `as linhas congeladas (versão ${versao}) não são as que foram aprovadas (versão ${linhasVersao}) — reabra e confira de novo.`,
    aprovado !== soma &&
      `as linhas somam ${formatarCentavos(soma)} e o pedido APROVADO ${Number.isFinite(aprovado) ? formatarCentavos(aprovado) : 'um total ilegível'} — não entrego número diferente do aprovado.`,
  ])
}

/**
 * A line whose values fail the check is not listed as zero here; it is already a block in
 * linhasQueNaoSaoAsAprovadas.
 */
const comValorZero = ({ linhas }: LinhasDoPedido): ForaDoPedido[] =>
  linhas
    .filter(linha => valorNoCartao(linha) === 0 && !checarValoresDasLinhas([linha]).length)
    .map(({ funcionarioId, nome }) => ({
      funcionarioId,
      nome,
      motivo: 'valor zero — não vai no arquivo',
      valorCentavos: 0,
    }))

function bloqueiosDoArquivo(
  conferido: ReturnType<typeof conferirArquivoDoPedido>,
  fora: readonly ForaDoPedido[],
): string[] {
  const { arquivo, bate, totalPedidoCentavos } = conferido
  const motivos = conferido.bloqueios.flatMap(({ motivos }) => motivos.map(({ texto }) => texto))
  // Zero-value people stay in the list for information but are not counted here, otherwise one
  // line adjusted to zero days would hold back the whole order.
  const comValor = fora.filter(({ valorCentavos }) => valorCentavos > 0).map(({ nome }) => nome)
  // The general sentences appear only when the generator gave no reason of its own. If people were
  // left out they are the explanation; if nobody was, the company's data is the suspect.
  return soAsFrases([
    ...motivos,
    !arquivo &&
      !motivos.length &&
      (fora.length
        ? 'nenhuma linha deste pedido pode ir para este tradutor (veja quem ficou fora e por quê).'
        : 'o arquivo não saiu para esta empresa — confira os dados da empresa em Administração → Empresas.'),
    arquivo && !bate && fraseDaSomaDiferente(arquivo.totalArquivoCentavos, totalPedidoCentavos),
    comValor.length > 0 &&
      `${comValor.length} parte(s) deste pedido ficariam fora deste arquivo (${comValor.join(', ')}) — o arquivo não cobriria o pedido aprovado.`,
  ])
}

/** Nulo quando nenhum tradutor serve à operadora do pedido. */
export function arquivoDoTradutor(
  pedido: CabecalhoDoPedido,
  linhas: LinhasDoPedido,
  { catalogo, tradutorId, ...ajustes }: Opcoes,
  baseLegal: BaseParaCalculo,
): ArquivoDoTradutor | null {
  const tradutores = tradutoresDoPedido(pedido, catalogo)
  const tradutor = acharTradutor(tradutorId, tradutores) ?? tradutores[0]
  if (!tradutor) return null
  const { empresaId } = pedido
  const { canal, layout, nome } = tradutor
  const empresa = dadosDaOperadoraDaEmpresa({ ...ajustes, empresaId })
  const totalPedidoCentavos = totalNosCartoes(linhas.linhas)
  // Common base of the results below. When the company's data is not ok, its raw entry, or an
  // empty object, still feeds the homologation status.
  const semArquivo = {
    tradutor,
    canal,
    totalPedidoCentavos,
    fora: comValorZero(linhas),
    homologacao: homologacaoDoTradutor(tradutor, empresa.ok ? empresa.dados : (ajustes.porEmpresa?.[empresaId] ?? {})),
    cnpj: limparDocumento(ajustes.empresas.find(({ id }) => id === empresaId)?.cnpj),
    destino: null,
    arquivo: null,
    totalArquivoCentavos: 0,
    bate: false,
    avisos: [],
  }

  // Must come before generation: a file built from lines nobody approved could still match its own
  // sum.
  const antes = linhasQueNaoSaoAsAprovadas(pedido, linhas)
  if (antes.length) return { ...semArquivo, bloqueios: antes, prova: `Nenhum arquivo: ${antes[0]}` }
  if (!ehLeiauteProprio(layout) && !acharLayout(layout)) {
    const bloqueios = [`o formato "${layout}" do tradutor ${nome} não existe.`]
    return { ...semArquivo, bloqueios, prova: 'Nenhum arquivo: formato desconhecido.' }
  }

  // The translator's layout is passed explicitly, so the operator's default layout is not used.
  const conferido = conferirArquivoDoPedido(pedido, linhas, { ...ajustes, layoutId: layout }, baseLegal)
  const { arquivo } = conferido
  const fora = [
    ...semArquivo.fora,
    ...conferido.fora.map(({ pessoaId, nome, motivo, valorCentavos }) => ({
      funcionarioId: pessoaId,
      nome,
      motivo,
      valorCentavos,
    })),
  ]
  const bloqueios = bloqueiosDoArquivo(conferido, fora)
  const lido = {
    ...semArquivo,
    fora,
    bloqueios,
    totalArquivoCentavos: arquivo?.totalArquivoCentavos ?? 0,
    avisos: arquivo?.avisos ?? [],
  }
  // bloqueiosDoArquivo turns a missing file, a different sum and people with value left out into
  // sentences, so `bloqueios[0]` can explain the refusal.
  if (!arquivo || bloqueios.length) {
    const destino =
      conferido.bloqueios.flatMap(({ motivos }) => motivos).find(motivo => motivo.destino)?.destino ?? null
    return { ...lido, destino, prova: `Sem arquivo: ${bloqueios[0]}` }
  }
  const prova = `O arquivo, lido de volta ${canal === 'arquivo' ? 'nas posições do manual' : 'coluna a coluna'}, soma ${formatarCentavos(arquivo.totalArquivoCentavos)} — exatamente o pedido aprovado (${formatarCentavos(totalPedidoCentavos)}), em ${arquivo.pessoas} pessoa(s).`
  // `bate` can be fixed as true because a difference would have become a block and returned above.
  return { ...lido, arquivo, bate: true, prova }
}
