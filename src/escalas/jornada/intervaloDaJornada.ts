/** CLT, art. 71: uma hora acima de seis horas de trabalho, quinze minutos acima de quatro. */
export function intervaloPadraoDaJornada(minutos: number): number {
  if (minutos > 360) return 60
  return minutos > 240 ? 15 : 0
}
