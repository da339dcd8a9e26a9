import type { RegraDaColecao } from '@nuvem/comum/acesso'
import type { RegraDeArquivos } from '@nuvem/comum/arquivos'
import { ehCriacao } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista } from '@nuvem/comum/valores'
import { fotoEhDe } from '@/data/fotos/caminhos'
import { tamanhoMaximoDaFoto } from '@/data/fotos/limites'
import { texto, textos } from '@/frota/regras/valores'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { EVENTOS_DO_TELEFONE, MAX_FOTOS_DA_OCORRENCIA } from '../escolta/vocabulario'

/** Um registro pode citar o caminho que quiser: só valem as que esta pessoa tirou nesta missão. */
export const fotoEhDaEscolta = fotoEhDe('escoltas')

type Escreve = RegraDaColecao<Ator>['escreve']

/** Quem manda e a hora em que chegou, diga o telefone o que disser. */
export const assinaEvento = ({ uid }: Ator): DadosCrus => ({ uid, criadoEm: { $m: 'hora' } })

const TEXTOS: Readonly<Record<string, number>> = { em: 40, nome: 200, pontoId: 40, motivo: 40, texto: 1000 }
const DO_TELEFONE: ReadonlySet<unknown> = new Set(EVENTOS_DO_TELEFONE)

/** Só entra: o que a guarnição contou não se muda. Pode chegar horas depois, com a missão já encerrada. */
export const escreveEvento: Escreve = (quem, mudanca, outro) => {
  const { depois } = mudanca
  if (!depois || !ehCriacao(mudanca) || !DO_TELEFONE.has(depois.tipo)) return false
  const missao = outro('escoltas', depois.escoltaId)
  const fotos = comoLista(depois.fotos)
  return (
    !!missao?.iniciadaEm &&
    textos(missao.equipeUids).includes(quem.uid) &&
    Object.entries(TEXTOS).every(([campo, maximo]) => texto(depois[campo], maximo) === depois[campo]) &&
    fotos.length <= MAX_FOTOS_DA_OCORRENCIA &&
    fotos.every(foto => typeof foto === 'string' && fotoEhDaEscolta(foto, quem.uid, String(depois.escoltaId)))
  )
}

const daGuarnicao = (quem: Ator): boolean => temPapel(quem, ...NA_RUA)

/** "orgs/{ambiente}/escoltas/{quem tirou}/{missão}/{foto}.jpg" */
const tirouAFoto = (quem: Ator, caminho: string): boolean => daGuarnicao(quem) && caminho.split('/')[3] === quem.uid

export const fotosDasEscoltas: RegraDeArquivos<Ator> = {
  le: quem => daGuarnicao(quem) || leColecaoInteira('escoltas', quem),
  escreve: tirouAFoto,
  // Quem a tirou ainda a manda depois de sair da guarnição: a foto prova o que ele recebeu.
  soComQuemLe: [{ colecao: 'escoltas', parte: 4 }],
  especies: ['imagem'],
  maximo: tamanhoMaximoDaFoto,
  umaVez: true,
  citadosEm: ['escoltas', 'escoltas_eventos'],
}
