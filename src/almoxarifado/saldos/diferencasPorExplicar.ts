/** O que um documento fez num almoxarifado, como se nenhuma contagem o tivesse acertado. */
export interface PassoNaPrateleira {
  quando: string
  quantidade: number
  estornadoEm?: string
}

export interface NumeroContado {
  contadoEm: string
  contado: number
}

const inteiro = (quantidade: number) => Math.round(quantidade * 1000)

/**
 * Passa as sobras de umas contagens às faltas de outras, pelos estornos que as ligam; o último lugar, o que ainda não se contou,
 * aceita e dá o que for preciso.
 */
function compensar(sobras: number[], cabe: number[][]): void {
  const porContar = sobras.length
  const levar = (de: number, quanto: number, vistos: Set<number>): number => {
    const falta = de === porContar ? quanto : -sobras[de]!
    if (vistos.size && falta > 0) {
      const foi = Math.min(quanto, falta)
      if (de !== porContar) sobras[de]! += foi
      return foi
    }
    vistos.add(de)
    for (const [para, ha] of cabe[de]!.entries()) {
      const foi = ha && !vistos.has(para) ? levar(para, Math.min(quanto, ha), vistos) : 0
      if (!foi) continue
      cabe[de]![para]! -= foi
      cabe[para]![de]! += foi
      return foi
    }
    return 0
  }
  for (const de of sobras.keys())
    while (sobras[de]! > 0) {
      const foi = levar(de, sobras[de]!, new Set())
      if (!foi) break
      sobras[de]! -= foi
    }
  while (levar(porContar, Number.MAX_SAFE_INTEGER, new Set()));
}

/**
 * Quanto cada contagem, da mais antiga à mais nova, achou a mais ou a menos sem que os documentos o expliquem. Um documento
 * estornado ou nunca houve, e a contagem seguinte já o desfez; ou houve, e escreve-se de novo quando se estorna. Só as contagens o
 * sabem: vale, para todos ao mesmo tempo, o que deixa menos por explicar.
 */
export function diferencasPorExplicar(
  havia: number,
  passos: readonly PassoNaPrateleira[],
  contagens: readonly NumeroContado[],
): number[] {
  const lugares = contagens.length + 1
  const lugarDe = (quando: string) => {
    const i = contagens.findIndex(({ contadoEm }) => quando <= contadoEm)
    return i < 0 ? contagens.length : i
  }
  const mudou = Array<number>(lugares).fill(0)
  const cabe = Array.from({ length: lugares }, () => Array<number>(lugares).fill(0))
  for (const { quando, quantidade, estornadoEm } of passos) {
    const lugar = lugarDe(quando)
    const quanto = inteiro(quantidade)
    mudou[lugar]! += quanto
    if (!estornadoEm) continue
    const doEstorno = lugarDe(estornadoEm)
    mudou[doEstorno]! -= quanto
    const [de, para] = quanto < 0 ? [lugar, doEstorno] : [doEstorno, lugar]
    if (de !== para) cabe[de]![para]! += Math.abs(quanto)
  }
  const sobras = contagens.map(
    ({ contado }, i) => inteiro(contado) - inteiro(contagens[i - 1]?.contado ?? havia) - mudou[i]!,
  )
  compensar(sobras, cabe)
  return sobras.map(sobra => sobra / 1000)
}
