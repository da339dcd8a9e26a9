import { comPontoFinal } from '@/data/texto/basico'

/** Com o ponto que o segue: muitos nomes, como os que acabam em "Ltda.", já trazem o deles. */
const LUGAR = /\{\{ *([A-Za-z0-9_]+) *\}\}(\.(?!\.))?/g

/** Uma linha que só tinha lugares vazios some, e leva junto a linha em branco que sobraria. */
export function preencherTexto(
  modelo: string | null | undefined,
  variaveis: Readonly<Record<string, unknown>>,
): string {
  const valorDe = (nome: string) => (Object.hasOwn(variaveis, nome) ? String(variaveis[nome] ?? '').trim() : '')
  return (modelo ?? '')
    .split('\n')
    .flatMap(linha => {
      const preenchida = linha.replace(LUGAR, (_, nome: string, ponto?: string) =>
        ponto ? comPontoFinal(valorDe(nome)) : valorDe(nome),
      )
      const soTinhaLugares = linha.trim() !== '' && linha.replace(LUGAR, '').trim() === ''
      return soTinhaLugares && !preenchida.trim() ? [] : [preenchida.replace(/ {2,}/g, ' ')]
    })
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
