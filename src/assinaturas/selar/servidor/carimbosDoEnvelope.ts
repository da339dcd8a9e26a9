/*
 * Turns an envelope and the evidence of each answer into the list of stamps for its pages, without
 * drawing anything. It first keeps the participants who answered and did not refuse; each of their
 * fields becomes a stamp with the mark its type asks for, and those who initial all pages get
 * further stamps along the bottom margin. Drawings stay as stored paths, so their bytes must be
 * loaded before porCarimbos can use them.
 */
import { diaBr } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { participantes } from '../../envelope/situacao'
import type { ProvasDoSignatario } from '../../servidor/provas'
import type { AssinaturasConfig, CampoDeAssinatura, Envelope, Signatario } from '../../tipos'
import type { Carimbo, Marca } from './carimbos'
import { cpfDoCarimbo, naHora } from './registro'

/** O que se carimba, com o caminho do desenho no lugar dele. */
export type CarimboGuardado = Omit<Carimbo, 'marca'> & {
  marca: Exclude<Marca, { desenho: Uint8Array }> | { desenho: string }
}
type MarcaGuardada = CarimboGuardado['marca']

/** Na margem de baixo de cada página, da direita para a esquerda. */
const VISTO = { w: 0.1, h: 0.035, y: 0.955, margem: 0.03 }

/**
 * Only parts starting with a capital count: "Ana de Lima" gives "AL", and a name all in lower case
 * gives an empty text.
 */
const iniciais = (nome: string): string =>
  nome
    .split(/\s+/)
    .filter(parte => /^\p{Lu}/u.test(parte))
    .map(parte => parte[0])
    .join('')

function marcaDaAssinatura({ nome, digital }: Signatario, { resposta }: ProvasDoSignatario): MarcaGuardada {
  const { assinatura } = resposta ?? {}
  if (assinatura?.tipo === 'desenhada') return { desenho: assinatura.caminho }
  if (assinatura?.tipo === 'digitada') return { aMao: assinatura.nome }
  // Reached by whatever is neither drawn nor typed; the holder in the digital data comes before
  // the registered name.
  return { texto: `Assinado digitalmente por ${digital?.titular ?? nome}` }
}

function marcaDoVisto(pessoa: Signatario, { resposta }: ProvasDoSignatario): MarcaGuardada {
  // A drawn mark wins whatever the kind of signature; without one, the initials are plain text for
  // a digital signature and handwritten for the others.
  if (resposta?.rubrica) return { desenho: resposta.rubrica }
  return resposta?.assinatura?.tipo === 'digital' ? { texto: iniciais(pessoa.nome) } : { aMao: iniciais(pessoa.nome) }
}

/** Cada campo com o que a pessoa pôs nele, e os vistos de quem rubrica todas as páginas. Quem recusou não põe nada. */
export function carimbosDoEnvelope(
  envelope: Envelope,
  provas: ReadonlyMap<string, ProvasDoSignatario>,
  cpfNoCarimbo: AssinaturasConfig['cpfNoCarimbo'],
): CarimboGuardado[] {
  const { campos = [], documentos = [] } = envelope
  const assinaram = participantes(envelope).flatMap(pessoa => {
    const dela = provas.get(pessoa.id)
    // Returning an empty or a one-item list filters and pairs in one step, so each person kept has
    // an answer at hand.
    return dela?.resposta && pessoa.resposta !== 'recusou' ? [{ pessoa, dela }] : []
  })

  function doCampo(campo: CampoDeAssinatura): CarimboGuardado[] {
    const achado = assinaram.find(({ pessoa }) => pessoa.id === campo.signatarioId)
    // The field of someone who refused or has not answered gets no stamp.
    if (!achado) return []
    const { pessoa, dela } = achado
    const { nome, cargo, cpf, respondeuEm } = pessoa
    const cpfDele = cpfDoCarimbo(cpf, cpfNoCarimbo)
    // Functions, so that only the mark of this field's type is worked out; a new type in the union
    // does not compile until it has one.
    const marcas: Record<CampoDeAssinatura['tipo'], () => MarcaGuardada> = {
      assinatura: () => marcaDaAssinatura(pessoa, dela),
      visto: () => marcaDoVisto(pessoa, dela),
      nome: () => ({ texto: nome }),
      data: () => ({ texto: diaBr(respondeuEm) }),
      cpf: () => ({ texto: cpfDele }),
      // The answer is certain to exist, since assinaram kept only those who have one; a text left
      // out becomes empty.
      texto: () => ({ texto: dela.resposta!.textos[campo.id] ?? '' }),
    }
    const legenda = [comPontos(nome, cargo, cpfDele && `CPF ${cpfDele}`), naHora(respondeuEm)]
    return [{ ...campo, marca: marcas[campo.tipo](), ...(campo.tipo === 'assinatura' && { legenda }) }]
  }

  // The index counts only those who initial all pages, so the others leave no gaps in the row. A
  // page where the person has an initials field of their own gets no automatic one.
  const vistos = assinaram
    .filter(({ pessoa }) => pessoa.rubricarTodas)
    .flatMap(({ pessoa, dela }, i) =>
      documentos.flatMap(({ id: documentoId, paginas }) =>
        Array.from({ length: paginas }, (_, n): CarimboGuardado => {
          const { w, h, y, margem } = VISTO
          // (1 - 0.06) / 0.1 is 9.4, so nine fit in a row.
          const naLinha = Math.floor((1 - 2 * margem) / w)
          // The first person gets x = 0.87 and the ninth 0.07; the tenth is back at 0.87, one row
          // up, with y = 0.955 - 0.035 = 0.92.
          const x = 1 - margem - ((i % naLinha) + 1) * w
          const linha = Math.floor(i / naLinha)
          // Pages count from 1, as porCarimbos expects, and a tenth of the width is left as a gap
          // between neighbours.
          return { documentoId, pagina: n + 1, x, y: y - linha * h, w: w * 0.9, h, marca: marcaDoVisto(pessoa, dela) }
        }).filter(
          ({ pagina }) =>
            !campos.some(
              campo =>
                campo.tipo === 'visto' &&
                campo.signatarioId === pessoa.id &&
                campo.documentoId === documentoId &&
                campo.pagina === pagina,
            ),
        ),
      ),
    )
  return [...campos.flatMap(doCampo), ...vistos]
}
