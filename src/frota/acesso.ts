import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegraDeArquivos, RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { tamanhoMaximoDaFoto } from './fotos/limites'

export const acesso: TabelaDeAcesso<Ator> = {}

/** "orgs/{ambiente}/{pasta}/{quem tirou}/{registro}/{foto}.jpg" */
const tirouAFoto = (quem: Ator, caminho: string): boolean =>
  temPapel(quem, ...QUEM_TRABALHA) && caminho.split('/')[3] === quem.uid

/** A foto pode chegar antes do registro que a cita, e depois dele vale como prova. */
const fotosDe = (colecao: 'vistorias' | 'abastecimentos', ...outras: string[]): RegraDeArquivos<Ator> => ({
  le: (quem, caminho) => leColecaoInteira(colecao, quem) || tirouAFoto(quem, caminho),
  escreve: tirouAFoto,
  especies: ['imagem'],
  maximo: tamanhoMaximoDaFoto,
  umaVez: true,
  citadosEm: [colecao, ...outras],
})

export const arquivos: RegrasDeArquivos<Ator> = {
  vistorias: fotosDe('vistorias', 'frota_manutencoes'),
  abastecimentos: fotosDe('abastecimentos'),
}
