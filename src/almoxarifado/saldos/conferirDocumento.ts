import { ehDesenho } from '@/assinaturas/pad/ehDesenho'
import { ehDiaIso } from '@/data/calendario/dias'
import { tudoOQueValeu } from '@/data/passado/passado'
import type {
  DocumentoParaGravar,
  ItemDoAlmoxarifado,
  LinhaParaGravar,
  SaldoDoAlmoxarifado,
  TipoDeMovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'
import { chaveDoTamanho, SEM_TAMANHO, saldoNoLocalETamanho, saldosPorTamanho } from './saldo'
import { motivosDoTipo } from './vocabulario'

export const MAIOR_QUANTIDADE = 999_999

interface Cadastro {
  itens: ReadonlyMap<string, Pick<ItemDoAlmoxarifado, 'nome' | 'grade'>>
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>
}

/** O que saiu da grade ainda se move enquanto tiver registro. */
export const tamanhoServe = (
  item: Pick<ItemDoAlmoxarifado, 'grade'>,
  saldo: SaldoDoAlmoxarifado | undefined,
  tamanho: string | null,
): boolean => saldosPorTamanho(item, saldo).some(deTal => deTal.tamanho === (tamanho || null))

/** O item com todos os tamanhos que já teve: o que já se fez na prateleira não se recusa pela grade de agora. */
export function comTodosOsTamanhos<I extends Pick<ItemDoAlmoxarifado, 'grade' | 'anteriores'>>(
  item: I,
  saldo: SaldoDoAlmoxarifado | undefined,
): I {
  const grades = tudoOQueValeu(item, 'grade').flatMap(grade => (grade?.length ? grade : [SEM_TAMANHO]))
  const comRegistro = saldosPorTamanho(item, saldo).map(({ tamanho }) => chaveDoTamanho(tamanho))
  return { ...item, grade: [...new Set([...grades, ...comRegistro])] }
}

/** De que almoxarifado, e para quê; sem `tipo`, é o de uma requisição. */
type Pedido = Pick<DocumentoParaGravar, 'localId'> & { tipo?: TipoDeMovimentoDoAlmoxarifado }

/** Num item que tem tamanhos, quem esquece o tamanho não tira nem põe no que era de antes dele: de lá só sai o que ainda há. */
function tamanhoDoPedido(
  item: Pick<ItemDoAlmoxarifado, 'grade'>,
  saldo: SaldoDoAlmoxarifado | undefined,
  tamanho: string | null,
  { tipo, localId }: Pedido,
): boolean {
  if (tipo === 'devolucao') return tamanhoServe(item, saldo, tamanho)
  if (tamanhoServe(item, undefined, tamanho)) return true
  if (!tamanho && (!tipo || tipo === 'entrada')) return false
  const { saldo: sobra, reservado } = saldoNoLocalETamanho(saldo, localId, tamanho)
  return sobra > 0 || reservado > 0 || (tipo === 'ajuste' && sobra !== 0)
}

function problemaDaQuantidade(quantidade: number, comSinal = false): string | null {
  const valor = emMilesimos(quantidade)
  if (comSinal ? valor === 0 : valor <= 0)
    return comSinal ? 'diga quanto sobrou ou faltou' : 'a quantidade tem de ser maior que zero'
  return Math.abs(valor) > MAIOR_QUANTIDADE ? 'a quantidade é grande demais' : null
}

/** O que impede uma linha de qualquer pedido de material; nulo quando nada impede. */
export function problemaDaLinha(
  { itemId, tamanho, quantidade }: Pick<LinhaParaGravar, 'itemId' | 'tamanho' | 'quantidade'>,
  { itens, saldos }: Cadastro,
  pedido: Pedido,
): string | null {
  const item = itens.get(itemId)
  if (!item) return 'Um dos itens não está mais no cadastro. Tire-o da lista e tente de novo.'
  if (!tamanhoDoPedido(item, saldos.get(itemId), tamanho, pedido))
    return tamanho
      ? `${item.nome}: o tamanho ${tamanho} não está na grade do item.`
      : `${item.nome}: escolha o tamanho.`
  const problema = problemaDaQuantidade(quantidade, pedido.tipo === 'ajuste')
  return problema && `${item.nome}: ${problema}.`
}

/** A primeira frase do que impede o documento; nulo quando ele pode ser gravado. */
export function problemaDoDocumento(documento: DocumentoParaGravar, cadastro: Cadastro): string | null {
  const { tipo, destino, localId, localDestinoId, motivo, linhas, assinatura } = documento
  if (!linhas.length) return 'Inclua ao menos um item.'
  if (tipo === 'saida' && !destino) return 'Escolha para quem vai o material.'
  if (tipo === 'devolucao' && !destino) return 'Escolha de quem volta o material.'
  if (tipo === 'transferencia' && !localDestinoId) return 'Escolha o almoxarifado que recebe.'
  if (tipo === 'transferencia' && localDestinoId === localId) return 'Escolha outro almoxarifado para receber.'
  if ((tipo === 'ajuste' || tipo === 'perda') && !motivosDoTipo(tipo).some(({ valor }) => valor === motivo))
    return tipo === 'ajuste' ? 'Escolha o motivo do ajuste.' : 'Escolha o motivo da perda.'
  if (assinatura && !ehDesenho(assinatura.dataUrl)) return 'A assinatura não é uma imagem. Colha-a de novo.'
  for (const linha of linhas) {
    const problema = problemaDaLinha(linha, cadastro, documento)
    if (problema) return problema
    const nome = cadastro.itens.get(linha.itemId)?.nome
    if (linha.devolverAte && !ehDiaIso(linha.devolverAte)) return `${nome}: a data de devolução não existe.`
    if (linha.validadeLote && !ehDiaIso(linha.validadeLote)) return `${nome}: a validade do lote não existe.`
  }
  return null
}
