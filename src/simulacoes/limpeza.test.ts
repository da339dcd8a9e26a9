import { marcarAsFolhas, marcarAsVidas, marcarOsAcordos } from './limpeza/folhas'
import { abrirPeca } from './limpeza/peca'
import { marcarOsVales } from './limpeza/vales'
import { simular } from './paraTestes'

/*
 * Um ano de uma empresa de limpeza em três estados: dois sindicatos, matriz e filial, gente que passa de posto, de estado e de empresa.
 * Os salários, os vales, as férias, o 13º e os acertos, ao lado da lei e dos dias que se trabalharam. Vive-se com MUNDO=limpeza;
 * GENTE=180 muda quantas são.
 */
simular({
  nome: 'Limpeza em três estados',
  comeca: '2026-01-02',
  mundos: ['limpeza'],
  semComum: true,
  async viver(vida) {
    const peca = await abrirPeca(vida)
    await marcarAsVidas(peca)
    const aMao = marcarOsAcordos(peca)
    await marcarOsVales(peca)
    marcarAsFolhas(peca, aMao)
    await peca.viverTudo()
  },
})
