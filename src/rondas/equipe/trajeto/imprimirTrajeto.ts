import { enderecosDasPosicoes } from '@/data/endereco/geocodeGoogle'
import { encaixarTrilhaNasVias } from '@/data/mapa/vias/encaixarTrilha'
import { papelNaPropriaTela } from '@/data/papel/abrir'
import { leiturasEmOrdem, paradasDoTrajeto } from './linhaDoTempo'
import { abrirRelatorioDeTrajeto, type DadosDoTrajeto } from './relatorioDeTrajeto'

/**
 * Junta os endereços das paradas e o caminho pelas ruas, e mostra o papel. Chama-se no clique: depois da espera, o navegador
 * barra a janela.
 */
export async function imprimirTrajeto(
  dados: Omit<DadosDoTrajeto, 'enderecos'>,
  enquantoEspera = 'Montando o relatório de trajeto…',
): Promise<null> {
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  if (janela) janela.document.body.textContent = enquantoEspera
  try {
    const pontos = leiturasEmOrdem(dados.pontos)
    const pontas = [pontos.at(0), pontos.at(-1)].filter(ponto => ponto !== undefined)
    const [enderecos, rotaNasVias] = await Promise.all([
      enderecosDasPosicoes([...pontas, ...paradasDoTrajeto(pontos)]),
      // Quem imprime logo não esperou pelo caminho que o mapa ainda pedia.
      dados.rotaNasVias ?? encaixarTrilhaNasVias(pontos),
    ])
    const recusa = await abrirRelatorioDeTrajeto({ ...dados, rotaNasVias, enderecos, janela })
    if (recusa) throw new Error(recusa)
    return null
  } catch (erro) {
    janela?.close()
    throw erro
  }
}
