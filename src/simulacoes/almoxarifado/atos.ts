import type { DestinoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Marcar, Vida } from '../paraTestes'
import type { Balcao, Linha, Papel } from './balcao'
import type { Passo, Verdade } from './verdade'

/* O material que muda de mãos, e o que dele se escreve: ao balcão, no telefone sem sinal, mal, e mais tarde corrigido. */

type Qual = Pick<Linha, 'itemId' | 'tamanho'>

export const naPrateleira = (localId: string, { itemId, tamanho }: Qual): string =>
  `prateleira|${localId}|${itemId}|${tamanho ?? ''}`
export const comAlguem = (quem: string, { itemId, tamanho }: Qual): string => `com|${quem}|${itemId}|${tamanho ?? ''}`

function quemRecebe(destino: DestinoDoAlmoxarifado | undefined): string | null {
  if (destino?.tipo === 'pessoa') return destino.funcionarioId
  return destino?.tipo === 'posto' ? destino.postoId : null
}

function efeitos({ tipo, localId, localDestinoId, destino, motivo, linhas }: Papel): [lugar: string, quanto: number][] {
  const quem = quemRecebe(destino)
  return linhas.flatMap(linha => {
    const { quantidade, estado = 'bom' } = linha
    const aqui = naPrateleira(localId, linha)
    const comEle = quem ? comAlguem(quem, linha) : null
    switch (tipo) {
      case 'entrada':
        return [[aqui, quantidade]]
      case 'devolucao':
        return [
          [aqui, estado === 'bom' ? quantidade : 0],
          [comEle!, -quantidade],
        ]
      case 'transferencia':
        return [
          [aqui, -quantidade],
          [naPrateleira(localDestinoId!, linha), quantidade],
        ]
      default:
        // O que se perdeu e se repõe já não está com ninguém.
        return [[aqui, -quantidade], ...(comEle ? [[comEle, motivo === 'extravio' ? 0 : quantidade]] : [])]
    }
  }) as [string, number][]
}

interface Feito {
  papel: Papel
  passos: Passo[]
  documentoId: string
}

const JA_VOLTOU = 'Estorne antes a devolução'

export function criarAtos({ sorte }: Vida, balcao: Balcao, verdade: Verdade, marcar: Marcar) {
  const feitos: Feito[] = []
  /** De quem ainda há papéis por chegar, ou por corrigir. */
  const porAcertar = new Map<string, number>()
  const acertar = ({ destino }: Papel, quantos: 1 | -1) => {
    const quem = quemRecebe(destino)
    if (quem) porAcertar.set(quem, (porAcertar.get(quem) ?? 0) + quantos)
  }
  const escrever = async (feito: Feito) => {
    feito.documentoId = (await balcao.escrever(feito.papel)).id
  }

  /** O que já se devolveu estorna-se antes, e escreve-se outra vez depois. */
  async function corrigir(errado: Feito) {
    const { papel, passos } = errado
    const quem = quemRecebe(papel.destino)
    const depois = feitos
      .slice(feitos.indexOf(errado) + 1)
      .filter(
        um =>
          um.papel.tipo === 'devolucao' &&
          um.documentoId &&
          quemRecebe(um.papel.destino) === quem &&
          um.papel.linhas.some(linha => papel.linhas.some(outra => comAlguem('', outra) === comAlguem('', linha))),
      )
    const voltou = await balcao.estornar(errado.documentoId).then(
      () => false,
      erro => {
        if (!String(erro).includes(JA_VOLTOU)) throw erro
        return true
      },
    )
    if (voltou) {
      for (const um of depois) await balcao.estornar(um.documentoId)
      await balcao.estornar(errado.documentoId)
    }
    await escrever(errado)
    if (voltou) for (const um of depois) await escrever(um)
    for (const passo of [...passos, ...(voltou ? depois.flatMap(um => um.passos) : [])]) verdade.escrever(passo)
    acertar(papel, -1)
  }

  async function escreverMal(feito: Feito) {
    const { papel, passos } = feito
    const [primeira, ...outras] = papel.linhas
    const errado = {
      ...papel,
      linhas: [{ ...primeira!, quantidade: primeira!.quantidade + sorte.inteiro(1, 3) }, ...outras],
    }
    feito.documentoId = (await balcao.escrever(errado)).id
    for (const [i, [, quanto]] of efeitos(errado).entries()) passos[i]!.escrito = quanto
    acertar(papel, 1)
    marcar(somarDias(hoje(), sorte.inteiro(1, 20)), '11:45', () => corrigir(feito))
  }

  async function escreverSemSinal(feito: Feito) {
    const { papel, passos } = feito
    const documento = await balcao.escreverSemSinal(papel)
    acertar(papel, 1)
    marcar(somarDias(hoje(), sorte.chance(0.8) ? 1 : sorte.inteiro(2, 12)), '10:20', async () => {
      feito.documentoId = (await balcao.mandar(documento)).id
      for (const passo of passos) verdade.escrever(passo)
      acertar(papel, -1)
    })
  }

  return {
    emDia: (quem: string) => !porAcertar.get(quem),
    /** O material muda de mãos agora; o papel dele, quando calha. */
    async fazer(papel: Papel, porta: 'balcao' | 'telefone' = sorte.chance(0.25) ? 'telefone' : 'balcao') {
      if (!papel.linhas.length) return
      const passos = efeitos(papel).map(([lugar, quanto]) => verdade.mover(lugar, quanto, 0))
      const feito: Feito = { papel, passos, documentoId: '' }
      feitos.push(feito)
      if (porta === 'telefone') return escreverSemSinal(feito)
      if (!papel.requisicaoId && sorte.chance(0.05)) return escreverMal(feito)
      await escrever(feito)
      for (const passo of passos) verdade.escrever(passo)
    },
  }
}

export type Atos = ReturnType<typeof criarAtos>
