/*
 * Gives every signature line found in a document a person, and turns the pairs into fields.
 * `distribuirLinhas` sorts the lines into reading order and `escolherPessoas` goes over them in
 * three passes, by written name, by witness and by list order, the last two looking only at lines
 * still free. `caixaDaLinha` then fits a box over each line that got someone. Lines without a
 * person become sentences in `sobras`, and a field that repeats another is only counted.
 */
import { palavras } from '@/data/texto/basico'
import { noIntervalo } from '@/data/texto/numeros'
import type { CampoDeAssinatura, PapelDoSignatario } from '../tipos'
import { type LugarDeLinha, textoDobrado } from './linhasDeAssinatura'
import { type Caixa, dentroDaPagina, repeteOCampo, TAMANHO_DO_CAMPO } from './medidas'

export interface PessoaDoPosicionamento {
  id: string
  nome: string
  /** "testemunha" não é papel que se guarde: quem chama o diz, para ela ficar com as linhas de testemunha. */
  papel?: PapelDoSignatario | 'testemunha'
}

export type ComoSeAchou = 'nome' | 'testemunha' | 'ordem'

export interface LinhasDistribuidas {
  campos: { campo: CampoDeAssinatura; como: ComoSeAchou; rotulo: string }[]
  /** Uma frase para cada linha que ficou sem ninguém. */
  sobras: string[]
  /**
   * Fields left out because `repeteOCampo` found the same one among the existing fields or earlier
   * in this run.
   */
  repetidas: number
}

const SEM_PESO = new Set(['de', 'da', 'do', 'das', 'dos', 'e', 'a', 'o'])
/**
 * A one-character word stays only if it is a digit, so that names told apart by a number stay
 * different.
 */
const palavrasDoNome = (texto: string): string[] =>
  palavras(texto).filter(palavra => !SEM_PESO.has(palavra) && (palavra.length > 1 || /\d/.test(palavra)))

/** O nome inteiro, ou o primeiro e o último de quem tem três ou mais: no papel, os do meio costumam ser iniciais. */
export function nomeBateComRotulo(rotulo: string, nome: string): boolean {
  const doNome = palavrasDoNome(nome)
  // Without this, `every` on an empty list would be true and a name with no usable words would
  // match any label.
  if (!doNome.length) return false
  const doRotulo = new Set(palavrasDoNome(rotulo))
  const tem = (palavra: string) => doRotulo.has(palavra)
  // "Ana Lima Moura" matches the label "Ana L. Moura" by its first and last words; a name of two
  // words needs both.
  return doNome.every(tem) || (doNome.length >= 3 && tem(doNome[0]!) && tem(doNome.at(-1)!))
}

/**
 * Fractions of the page: `menor` and `maior` bound the width, `baixa` is the least height.
 */
const NA_LINHA = {
  assinatura: { menor: 0.18, maior: 0.6, baixa: 0.03 },
  visto: { menor: 0.08, maior: 0.2, baixa: 0.025 },
}

function caixaDaLinha({ tipo, x0, x1, base, alt, livreAcima }: LugarDeLinha): Caixa {
  const { menor, maior, baixa } = NA_LINHA[tipo]
  // The box stays centred on the line: one 0.7 wide gets a box of 0.6, and one 0.12 wide gets
  // 0.18, passing each end by 0.03.
  const w = noIntervalo(x1 - x0, menor, maior)
  // The box takes the free height above the line, less a small gap: for a signature, 0.04 free
  // gives 0.036, while 0.2 free stops at the usual 0.05.
  const h = noIntervalo(livreAcima - 0.004, baixa, TAMANHO_DO_CAMPO[tipo].h)
  return dentroDaPagina({ x: (x0 + x1 - w) / 2, y: base + 0.12 * alt - h, w, h })
}

const naOrdemDeLeitura = (a: LugarDeLinha, b: LugarDeLinha): number =>
  a.pagina - b.pagina || a.base - b.base || a.x0 - b.x0

/** Quem fica com cada linha: primeiro pelo nome escrito junto dela, depois as testemunhas, e o resto pela ordem da lista. */
function escolherPessoas(lugares: readonly LugarDeLinha[], pessoas: readonly PessoaDoPosicionamento[]) {
  // Keyed by the line object itself, so the caller must look up with the same objects it passed
  // in.
  const escolhas = new Map<LugarDeLinha, { pessoa: PessoaDoPosicionamento; como: ComoSeAchou }>()
  // Quem já tem onde pôr o visto ainda precisa de onde assinar.
  const comLugar = new Set<string>()
  const lugarDe = ({ id }: PessoaDoPosicionamento, { tipo }: LugarDeLinha) => `${tipo}:${id}`
  const semLugar = (lugar: LugarDeLinha) => (pessoa: PessoaDoPosicionamento) => !comLugar.has(lugarDe(pessoa, lugar))
  const dar = (lugar: LugarDeLinha, pessoa: PessoaDoPosicionamento | undefined, como: ComoSeAchou) => {
    if (!pessoa) return
    escolhas.set(lugar, { pessoa, como })
    comLugar.add(lugarDe(pessoa, lugar))
  }
  const livres = (deTestemunha: boolean) =>
    lugares.filter(lugar => !escolhas.has(lugar) && (lugar.tipoDoRotulo === 'testemunha') === deTestemunha)

  // Someone already placed is not skipped here: a name written beside two lines gets both. If two
  // names match one label, the first in the list wins.
  for (const lugar of lugares)
    dar(
      lugar,
      pessoas.find(({ nome }) => nomeBateComRotulo(lugar.rotulo, nome)),
      'nome',
    )

  const testemunhas = pessoas.filter(({ papel }) => papel === 'testemunha')
  let proxima = 0
  for (const lugar of livres(true)) {
    // "Testemunha 2" goes to the second witness even if that person already has a line. A number
    // beyond the list falls through to the search below.
    const numerada = lugar.numero === null ? undefined : testemunhas[lugar.numero - 1]
    if (numerada) {
      dar(lugar, numerada, 'testemunha')
      continue
    }
    // `proxima` only moves forward, so unnumbered lines follow the list order and pass over
    // witnesses who already have a place.
    const i = testemunhas.findIndex((pessoa, posicao) => posicao >= proxima && semLugar(lugar)(pessoa))
    if (i < 0) continue
    dar(lugar, testemunhas[i], 'testemunha')
    proxima = i + 1
  }

  const outras = pessoas.filter(({ papel }) => papel !== 'testemunha')
  // Lines with the same label go to the same person: "Contratada" on pages 1 and 3 does not use up
  // two people.
  const doRotulo = new Map<string, PessoaDoPosicionamento>()
  for (const lugar of livres(false)) {
    const rotulo = textoDobrado(lugar.rotulo)
    const pessoa = doRotulo.get(rotulo) ?? outras.find(semLugar(lugar))
    if (pessoa) doRotulo.set(rotulo, pessoa)
    dar(lugar, pessoa, 'ordem')
  }
  return escolhas
}

const sobra = ({ rotulo, pagina, tipoDoRotulo }: LugarDeLinha): string => {
  const motivo =
    tipoDoRotulo === 'testemunha'
      ? 'é linha de testemunha e não há testemunha (sobrando) na lista.'
      : 'sobrou — ninguém mais na lista para assinar ali.'
  return `“${rotulo || 'linha'}” na página ${pagina}: ${motivo}`
}

export function distribuirLinhas(
  lugares: readonly LugarDeLinha[],
  documentoId: string,
  pessoas: readonly PessoaDoPosicionamento[],
  camposExistentes: readonly CampoDeAssinatura[],
  novoId: () => string,
): LinhasDistribuidas {
  const ordenados = [...lugares].sort(naOrdemDeLeitura)
  const escolhas = escolherPessoas(ordenados, pessoas)
  const resultado: LinhasDistribuidas = { campos: [], sobras: [], repetidas: 0 }
  for (const lugar of ordenados) {
    const escolha = escolhas.get(lugar)
    if (!escolha) {
      resultado.sobras.push(sobra(lugar))
      continue
    }
    const campo: CampoDeAssinatura = {
      id: novoId(),
      signatarioId: escolha.pessoa.id,
      documentoId,
      pagina: lugar.pagina,
      tipo: lugar.tipo,
      ...caixaDaLinha(lugar),
      rotulo: null,
      obrigatorio: true,
    }
    // Includes the fields made in this run, so two lines that give the same person nearly the same
    // box yield one field.
    const jaHa = [...camposExistentes, ...resultado.campos.map(feito => feito.campo)]
    if (jaHa.some(outro => repeteOCampo(outro, campo))) resultado.repetidas++
    else resultado.campos.push({ campo, como: escolha.como, rotulo: lugar.rotulo })
  }
  return resultado
}
