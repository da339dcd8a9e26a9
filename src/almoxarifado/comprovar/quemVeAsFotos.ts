import type { RegraDeArquivos } from '@nuvem/comum/arquivos'
import { tamanhoMaximoDaFoto } from '@/data/fotos/limites'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { quemTirouAFoto } from './caminhoDaFoto'

/** Quem tirou a foto manda-a de novo se o envio se perdeu, e para isso precisa de a achar. */
const ehSua = (quem: Ator, caminho: string): boolean =>
  leColecaoInteira('ativos', quem) && quemTirouAFoto(caminho) === quem.uid

const CITADA = 'fotoComprovacao.caminho'

/** Mostram o rosto de quem recebeu. Em `porLancar` está o documento inteiro, à espera de quem o confira. */
export const fotosDoMomento = (colecao: string, porLancar?: string): RegraDeArquivos<Ator> => ({
  le: (quem, caminho) => ehSua(quem, caminho) || temPapel(quem, 'Admin', 'RH', 'Operacional', 'Suprimentos'),
  escreve: ehSua,
  especies: ['imagem'],
  maximo: tamanhoMaximoDaFoto,
  protegida: true,
  soComQuemLe: [
    { colecao, campo: CITADA },
    ...(porLancar ? [{ colecao: porLancar, campo: `documento.${CITADA}` }] : []),
  ],
  umaVez: true,
  citadosEm: [colecao, ...(porLancar ? [porLancar] : [])],
})
