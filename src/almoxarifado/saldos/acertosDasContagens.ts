import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista } from '@/data/texto/basico'
import type {
  AcertoDaContagem,
  ContagemDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  LinhaDaContagem,
  LinhaDoDocumento,
  MovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { diferencasPorExplicar, type NumeroContado, type PassoNaPrateleira } from './diferencasPorExplicar'
import { quandoFoi } from './documentosQueValem'
import { efeitosDaLinha, type SaldosNaMesa } from './lancarNoEstoque'
import { emMilesimos, formatarQuantidade } from './quantidades'
import { chaveDaLinha, saldoNoLocalETamanho } from './saldo'

type QualLinha = Pick<LinhaDoDocumento, 'itemId' | 'tamanho'>

export interface HistoriaDasContagens {
  /** Pela ordem em que se concluíram, só com as linhas que ainda valem. */
  contagens: readonly ContagemDoAlmoxarifado[]
  movimentos: readonly MovimentoDoAlmoxarifado[]
  /** Os documentos que dizem `jaContadaEm`: os movimentos deles não dizem quanto saiu da prateleira. */
  jaContados: readonly DocumentoDoAlmoxarifado[]
  saldos: SaldosNaMesa
}

export const contagemDoAjuste = (
  contagens: readonly ContagemDoAlmoxarifado[],
  documentoId: string,
): ContagemDoAlmoxarifado | undefined =>
  contagens.find(({ ajustes = [] }) => ajustes.some(({ id }) => id === documentoId))

const linhaNaContagem = ({ linhas }: ContagemDoAlmoxarifado, linha: QualLinha): LinhaDaContagem | undefined =>
  linhas.find(contada => chaveDaLinha(contada) === chaveDaLinha(linha))

/** Uma contagem já concluída viu a linha, neste almoxarifado, depois deste instante. */
export const jaSeContou = (
  contagens: readonly ContagemDoAlmoxarifado[],
  linha: QualLinha,
  localId: string,
  depoisDe: string,
): boolean =>
  contagens.some(
    contagem => contagem.localId === localId && (linhaNaContagem(contagem, linha)?.contadoEm ?? '') > depoisDe,
  )

interface Contada extends NumeroContado, Pick<ContagemDoAlmoxarifado, 'id' | 'numero'> {}

/** Uma linha num almoxarifado: o que havia, o que cada documento lhe fez, e o que cada contagem lá viu. */
interface HistoriaDaLinha {
  havia: number
  passos: ReadonlyMap<string, PassoNaPrateleira>
  contadas: readonly Contada[]
}

const semAcertos = ({ jaContadaEm: _, jaAcertado: __, ...linha }: LinhaDoDocumento): LinhaDoDocumento => linha

type Efeitos = Parameters<typeof efeitosDaLinha>[0] & Pick<DocumentoDoAlmoxarifado, 'linhas'>

/** O que o documento todo faz à linha num almoxarifado, como se nenhuma contagem o tivesse acertado. */
const efeitoInteiro = (documento: Efeitos, linha: QualLinha, localId: string): number =>
  somaDe(
    documento.linhas
      .filter(outra => chaveDaLinha(outra) === chaveDaLinha(linha))
      .flatMap(outra => efeitosDaLinha(documento, semAcertos(outra)))
      .filter(efeito => efeito.localId === localId),
    ({ delta }) => delta,
  )

function historiaDaLinha(
  { contagens, movimentos, jaContados, saldos }: HistoriaDasContagens,
  linha: QualLinha,
  localId: string,
): HistoriaDaLinha {
  const daqui = movimentos.filter(um => um.localId === localId && chaveDaLinha(um) === chaveDaLinha(linha))
  const saldo = saldoNoLocalETamanho(saldos.get(linha.itemId), localId, linha.tamanho).saldo
  const ajustes = new Set(contagens.flatMap(({ ajustes = [] }) => ajustes.map(({ id }) => id)))
  const passos = new Map<string, PassoNaPrateleira>()
  const somar = ({ documentoId, quando }: MovimentoDoAlmoxarifado, quanto: number) => {
    const { quantidade = 0 } = passos.get(documentoId) ?? {}
    passos.set(documentoId, { quando, quantidade: quantidade + quanto })
  }
  for (const movimento of daqui)
    if (!movimento.estorno && !ajustes.has(movimento.documentoId))
      somar(movimento, movimento.delta + somaDe(movimento.jaAcertado ?? [], ({ quantidade }) => quantidade))
  for (const documento of jaContados) {
    const passo = passos.get(documento.id)
    if (passo) passos.set(documento.id, { ...passo, quantidade: efeitoInteiro(documento, linha, localId) })
  }
  for (const movimento of daqui.filter(({ estorno }) => estorno)) {
    const { estornaDocumentoId = '', quando, delta } = movimento
    const original = passos.get(estornaDocumentoId)
    if (original) passos.set(estornaDocumentoId, { ...original, estornadoEm: quando })
    // O que se desfez de antes desta história já não se julga.
    else if (!ajustes.has(estornaDocumentoId)) somar(movimento, delta)
  }
  const conhecidos = new Set(passos.keys())
  for (const { documentoId, refaz, jaAcertado = [] } of daqui) {
    const passo = passos.get(documentoId)
    if (!refaz || !passo) continue
    passos.set(
      documentoId,
      conhecidos.has(refaz.documentoId)
        ? { ...passo, quando: refaz.quando }
        : { ...passo, quantidade: passo.quantidade - somaDe(jaAcertado, ({ quantidade }) => quantidade) },
    )
  }
  for (const { refaz } of daqui) passos.delete(refaz?.documentoId ?? '')
  const contadas: Contada[] = []
  for (const contagem of contagens.filter(um => um.localId === localId)) {
    const { contado, contadoEm } = linhaNaContagem(contagem, linha) ?? {}
    // A que se concluiu depois de outra, com um número mais velho, não mudou nada.
    if (typeof contado === 'number' && contadoEm && contadoEm > (contadas.at(-1)?.contadoEm ?? ''))
      contadas.push({ id: contagem.id, numero: contagem.numero, contado, contadoEm })
  }
  return { havia: emMilesimos(saldo - somaDe(daqui, ({ delta }) => delta)), passos, contadas }
}

const porExplicar = ({ havia, passos, contadas }: HistoriaDaLinha): Map<string, number> => {
  const diferencas = diferencasPorExplicar(havia, [...passos.values()], contadas)
  return new Map(contadas.map(({ id }, i) => [id, diferencas[i]!]))
}

/**
 * O que muda nas contagens com o que agora se lança: o que elas acharam a mais ou a menos por causa dele já está no saldo, e
 * não entra outra vez. Também o que se atribuiu a outro documento antes de este chegar.
 */
function comOsAcertos(
  documento: Efeitos,
  historia: HistoriaDasContagens,
  mudar: (antes: HistoriaDaLinha, efeito: number) => HistoriaDaLinha,
): LinhaDoDocumento[] {
  const acertadas = new Set<string>()
  return documento.linhas.map(semAcertos).map(linha => {
    // O item repetido no documento acerta-se de uma vez.
    if (acertadas.has(chaveDaLinha(linha))) return linha
    acertadas.add(chaveDaLinha(linha))
    const jaAcertado = efeitosDaLinha(documento, linha).flatMap(({ localId }) => {
      const antes = historiaDaLinha(historia, linha, localId)
      const efeito = efeitoInteiro(documento, linha, localId)
      const mudada = mudar(antes, efeito)
      const [eram, ficam] = [porExplicar(antes), porExplicar(mudada)]
      return antes.contadas.flatMap(({ id: contagemId, numero }): AcertoDaContagem | [] => {
        // A contagem cujo ajuste se estorna: fica no saldo o que outros documentos explicam.
        const doAjuste = ficam.has(contagemId) ? 0 : efeito
        const quantidade = emMilesimos(eram.get(contagemId)! - (ficam.get(contagemId) ?? 0) + doAjuste)
        return quantidade ? { contagemId, numero, localId, quantidade } : []
      })
    })
    return jaAcertado.length ? { ...linha, jaAcertado } : linha
  })
}

type Tardio = Efeitos & Pick<DocumentoDoAlmoxarifado, 'id' | 'quando' | 'refaz'>

function comOTardio(antes: HistoriaDaLinha, documento: Tardio, quantidade: number): HistoriaDaLinha {
  const passos = new Map(antes.passos).set(documento.id, { quando: quandoFoi(documento), quantidade })
  passos.delete(documento.refaz?.documentoId ?? '')
  return { ...antes, passos }
}

/** As linhas do que chegou depois de se contar, ou então se escreveu de novo, e é de antes. */
export const comOsAcertosDoTardio = (documento: Tardio, historia: HistoriaDasContagens): LinhaDoDocumento[] =>
  comOsAcertos(documento, historia, (antes, quantidade) => comOTardio(antes, documento, quantidade))

/**
 * O que se escreve a seguir a um estorno é o que se estornou; ou aquilo nunca houve, e isto é de agora. Só as contagens o sabem:
 * é de agora, se assim fica menos por explicar.
 */
export function eDeAntes(documento: Tardio, historia: HistoriaDasContagens): boolean {
  const porExplicarSe = (quando: string) =>
    somaDe(
      documento.linhas.flatMap(linha => efeitosDaLinha(documento, linha).map(({ localId }) => ({ linha, localId }))),
      ({ linha, localId }) => {
        const antes = historiaDaLinha(historia, linha, localId)
        const efeito = efeitoInteiro(documento, linha, localId)
        const refaz = { ...documento.refaz!, quando }
        return somaDe([...porExplicar(comOTardio(antes, { ...documento, refaz }, efeito)).values()], Math.abs)
      },
    )
  return porExplicarSe(documento.refaz!.quando) <= porExplicarSe(documento.quando)
}

/** As linhas do estorno de um documento, que nunca houve ou se vai escrever de novo, ou do ajuste de uma contagem. */
export function comOsAcertosDoEstorno(
  original: DocumentoDoAlmoxarifado,
  estornadoEm: string,
  historia: HistoriaDasContagens,
): LinhaDoDocumento[] {
  const { id } = original
  const propria = contagemDoAjuste(historia.contagens, id)
  return comOsAcertos({ ...original, estornaDocumentoId: id }, historia, antes => {
    const passo = antes.passos.get(id)
    return {
      ...antes,
      passos: passo ? new Map(antes.passos).set(id, { ...passo, estornadoEm }) : antes.passos,
      contadas: antes.contadas.filter(contada => contada.id !== propria?.id),
    }
  })
}

/** Quanto uma contagem que se conclui muda o saldo da linha, com o que se estornou desde que se contou. */
export function ajusteDaContagem(
  historia: HistoriaDasContagens,
  { id, numero, localId }: ContagemDoAlmoxarifado,
  linha: LinhaDaContagem,
): number {
  const { contado, contadoEm } = linha as NumeroContado
  // Com um ajuste à mão nada muda na prateleira: o que se fez depois do número também cede a ele.
  const movimentos = historia.movimentos.map(um =>
    um.tipo === 'ajuste' && um.quando > contadoEm ? { ...um, quando: contadoEm } : um,
  )
  const antes = historiaDaLinha({ ...historia, movimentos }, linha, localId)
  const depois = { ...antes, contadas: [...antes.contadas, { id, numero, contado, contadoEm }] }
  const dosDocumentos = somaDe([...antes.passos.values()], um => (um.estornadoEm ? 0 : um.quantidade))
  const dasContagens = somaDe([...porExplicar(depois).values()], um => um)
  const saldo = saldoNoLocalETamanho(historia.saldos.get(linha.itemId), localId, linha.tamanho).saldo
  return emMilesimos(antes.havia + dosDocumentos + dasContagens - saldo)
}

/** "A contagem INV-00012 já tinha acertado 2 de Bota 39." `propria`: a contagem cujo ajuste se estorna. */
export function fraseDosAcertos(
  linhas: readonly LinhaDoDocumento[],
  propria?: Pick<ContagemDoAlmoxarifado, 'id'>,
): string {
  const acertos = linhas.flatMap(({ nome = '', tamanho, jaAcertado = [] }) =>
    jaAcertado.map(({ contagemId, numero, quantidade }) => ({
      quem: contagemId === propria?.id ? 'Outros documentos já explicavam' : `A contagem ${numero} já tinha acertado`,
      quantidade,
      item: [nome, tamanho].filter(Boolean).join(' '),
    })),
  )
  const frases = Array.from(
    agruparPor(acertos, ({ quem }) => quem),
    ([quem, dela]) => {
      const itens = Array.from(
        agruparPor(dela, ({ item }) => item),
        ([item, dele]) => {
          const quanto = Math.abs(somaDe(dele, ({ quantidade }) => quantidade))
          return `${formatarQuantidade(quanto)} de ${item}`
        },
      )
      return `${quem} ${emLista(itens)}.`
    },
  )
  return frases.join(' ')
}
