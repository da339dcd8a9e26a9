import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import type {
  ContagemDoAlmoxarifado,
  ItemDoAlmoxarifado,
  LinhaDaContagem,
  MovimentoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { comTodosOsTamanhos, tamanhoServe } from './conferirDocumento'
import { emMilesimos } from './quantidades'
import { chaveDaLinha, saldoNoLocalETamanho, saldosPorTamanho } from './saldo'

export const linhaParaContar = (
  { id, nome, unidade = 'un' }: Pick<ItemDoAlmoxarifado, 'id' | 'nome' | 'unidade'>,
  tamanho: string | null,
): LinhaDaContagem => ({ itemId: id, tamanho, nome, unidade })

/** O id de cada documento de ajuste de uma contagem: `ordem` conta de 1. */
export const idDoAjuste = (contagemId: string, ordem: number): string => `contagem_${contagemId}_${ordem}`

/** "" para o documento que não é de uma contagem. */
export const contagemQueAjustou = (documentoId: string): string => /^contagem_(.+)_\d+$/.exec(documentoId)?.[1] ?? ''

/** Uma linha para cada tamanho dos itens em uso e do que ainda tem saldo ali; nenhuma diz quanto se espera. */
export const linhasParaContar = (
  itens: readonly ItemDoAlmoxarifado[],
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>,
  localId: string,
): LinhaDaContagem[] =>
  itens
    .toSorted((a, b) => compararTexto(a.nome, b.nome))
    .flatMap(item =>
      saldosPorTamanho(item, saldos.get(item.id), localId)
        .filter(({ tamanho, saldo }) => saldo !== 0 || (item.ativo !== false && tamanhoServe(item, undefined, tamanho)))
        .map(({ tamanho }) => linhaParaContar(item, tamanho)),
    )

/** O que se conta quando se lê a etiqueta de um item: também o tamanho que já não se esperava, se está na prateleira. */
export function linhasDaEtiqueta(
  { linhas, localId }: Pick<ContagemDoAlmoxarifado, 'linhas' | 'localId'>,
  item: ItemDoAlmoxarifado,
  tamanho: string | null,
  saldo: SaldoDoAlmoxarifado | undefined,
): LinhaDaContagem[] {
  const doItem = linhas.filter(({ itemId }) => itemId === item.id)
  const saldos = new Map(saldo && [[item.id, saldo]])
  const todas = doItem.length ? doItem : linhasParaContar([{ ...item, ativo: true }], saldos, localId)
  const doTamanho = tamanho ? todas.filter(linha => linha.tamanho === tamanho) : []
  if (doTamanho.length) return doTamanho
  const jaHouve = item.grade?.some(Boolean) && tamanhoServe(comTodosOsTamanhos(item, saldo), undefined, tamanho)
  return tamanho && jaHouve ? [linhaParaContar(item, tamanho)] : todas
}

type MovimentoParaAContagem = Pick<MovimentoDoAlmoxarifado, 'itemId' | 'tamanho' | 'tipo' | 'quando' | 'delta'>

/**
 * O que cada número diz do estoque. Espera-se o saldo do instante em que se contou: o que entrou ou saiu depois, com a
 * contagem ainda aberta, não é diferença. Com um estorno entretanto, é `ajusteDaContagem` que o sabe.
 */
export function comAsDiferencas(
  { linhas, localId }: Pick<ContagemDoAlmoxarifado, 'linhas' | 'localId'>,
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>,
  movimentos: readonly MovimentoParaAContagem[],
): LinhaDaContagem[] {
  // Nada mudou na prateleira com um ajuste, como o de outra contagem.
  const porLinha = agruparPor(
    movimentos.filter(({ tipo }) => tipo !== 'ajuste'),
    chaveDaLinha,
  )
  return linhas.map(linha => {
    const { itemId, tamanho, contado, contadoEm = '' } = linha
    if (typeof contado !== 'number') return linha
    const depois = (porLinha.get(chaveDaLinha(linha)) ?? []).filter(({ quando }) => quando > contadoEm)
    const agora = saldoNoLocalETamanho(saldos.get(itemId), localId, tamanho).saldo
    const delta = emMilesimos(contado - agora + somaDe(depois, um => um.delta))
    return { ...linha, esperado: emMilesimos(contado - delta), delta }
  })
}

export interface QuemConta {
  uid: string
  admin: boolean
}

type Contagem = Pick<ContagemDoAlmoxarifado, 'contaram' | 'linhas' | 'aguardandoAprovacao'>

export const contouNaContagem = ({ contaram }: Pick<Contagem, 'contaram'>, uid: string): boolean =>
  !!contaram?.some(pessoa => pessoa.uid === uid)

/** Quem conta não decide o próprio resultado; um Administrador decide, dizendo por quê. `permissao`: a de ajustar. */
export const podeDecidirContagem = (
  contagem: Pick<Contagem, 'contaram'>,
  { uid, admin }: QuemConta,
  permissao: boolean,
): boolean => admin || (permissao && !contouNaContagem(contagem, uid))

export function avisoDaContagemEmAprovacao(
  { numero, aguardandoAprovacao }: Pick<ContagemDoAlmoxarifado, 'numero' | 'aguardandoAprovacao'>,
  rotuloDaPermissao: string,
): string {
  const contagem = `A contagem${numero ? ` ${numero}` : ''} foi enviada para aprovação`
  const por = aguardandoAprovacao?.porNome ? ` por ${aguardandoAprovacao.porNome}` : ''
  return `${contagem}${por} e não recebe mais números. Quem tem a permissão "${rotuloDaPermissao}" e não contou (ou um Administrador) decide em Almoxarifado → Inventário: conclui e gera o ajuste, devolve para recontar ou cancela.`
}

/** Nulo para quem pode cancelar. */
export function motivoParaNaoCancelarContagem(
  contagem: Contagem,
  usuario: QuemConta,
  permissao: boolean,
  rotuloDaPermissao: string,
): string | null {
  const temNumeros = contagem.linhas.some(({ contado }) => typeof contado === 'number')
  if (!temNumeros && !contagem.aguardandoAprovacao) return null
  if (podeDecidirContagem(contagem, usuario, permissao)) return null
  return contouNaContagem(contagem, usuario.uid)
    ? `Você contou nesta contagem, e quem conta não cancela o próprio resultado (seria outro jeito de recomeçar até bater). Peça a outra pessoa com a permissão "${rotuloDaPermissao}", ou a um Administrador.`
    : `Esta contagem já tem números. Cancelar fica com quem tem a permissão "${rotuloDaPermissao}" (ou com um Administrador): peça a um deles.`
}
