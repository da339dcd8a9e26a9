import type { ColetorDePendencias, LocalDaCorrecao } from '@/cadastro/esocial/pendencia'
import { comInicialMaiuscula } from '@/data/texto/basico'

/** Os controles, os invisíveis, os emojis e os símbolos; o grau de "1°" é de uso corrente e fica. */
const RECUSADOS =
  /(?!°)[\p{Cc}\p{Cf}\p{Co}\p{Cs}\p{Me}\p{So}\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Variation_Selector}\ufffe\uffff]/gu

export const limparTexto = (texto: unknown): string =>
  String(texto ?? '')
    .replace(/\s/g, ' ')
    .replace(RECUSADOS, '')
    .replace(/ +/g, ' ')
    .trim()

interface CampoDoEvento {
  chave: string
  /** Em minúsculas: "o código da rubrica". */
  rotulo: string
  limite: number
  onde: LocalDaCorrecao
}

export const MATRICULA = { chave: 'contrato.matricula', rotulo: 'a matrícula', limite: 30 }

/** Devolve o texto aparado mesmo quando o acusa. */
export function textoDoCampoDoEvento(
  coletor: ColetorDePendencias,
  valor: unknown,
  { chave, rotulo, limite, onde }: CampoDoEvento,
): string {
  const texto = String(valor ?? '').trim()
  const acusar = (oQue: string) => coletor.impede(chave, `${comInicialMaiuscula(rotulo)} ${oQue}.`, onde)
  if (!texto) coletor.impede(chave, `Falta ${rotulo}.`, onde)
  if (texto.length > limite) acusar(`tem ${texto.length} caracteres; o eSocial aceita até ${limite}`)
  if (texto.match(RECUSADOS)) acusar(`tem caractere que o eSocial não aceita ("${texto}")`)
  if (/^esocial/i.test(texto)) acusar('não pode começar com "eSocial"')
  return texto
}
