export const MINUTOS_DO_DIA = 24 * 60

const doisDigitos = (n: number) => String(n).padStart(2, '0')

/** "HH:MM" da hora do dia em que cai o minuto. */
export function horarioDosMinutos(minutos: number): string {
  const doDia = ((minutos % MINUTOS_DO_DIA) + MINUTOS_DO_DIA) % MINUTOS_DO_DIA
  return `${doisDigitos(Math.floor(doDia / 60))}:${doisDigitos(doDia % 60)}`
}

/** "8h", "8h30". */
export function horasEmTexto(minutos: number): string {
  const total = Math.round(minutos)
  return `${Math.floor(total / 60)}h${total % 60 ? doisDigitos(total % 60) : ''}`
}

/** O tamanho da parte comum a dois intervalos. */
export const sobreposicao = (inicioA: number, fimA: number, inicioB: number, fimB: number): number =>
  Math.max(0, Math.min(fimA, fimB) - Math.max(inicioA, inicioB))

/** Quanto do turno cai de noite. Um plantão de 24 horas que começa à beira da meia-noite acaba no terceiro dia. */
export function minutosNoturnos(inicio: number, duracao: number, comecoDaNoite = 22 * 60, fimDaNoite = 5 * 60): number {
  const fim = inicio + duracao
  let minutos = 0
  for (let meiaNoite = 0; meiaNoite < fim; meiaNoite += MINUTOS_DO_DIA)
    minutos +=
      sobreposicao(inicio, fim, meiaNoite, meiaNoite + fimDaNoite) +
      sobreposicao(inicio, fim, meiaNoite + comecoDaNoite, meiaNoite + MINUTOS_DO_DIA)
  return minutos
}
