import { z } from 'zod'
import { tabelaDeAcesso } from '../../../src/acesso'
import { podeMexerNasEmpresas } from '../../../src/cadastro/empresas/direitos'
import { nomeDoTipo } from '../../../src/data/trilha/colecoes'
import { papeisQueLeem } from '../../../src/shell/permissoes/dados'
import { caminhoDaColecao } from '../../comum/caminhos'
import { funcao } from '../../servidor/funcoes/funcao'

const ehListaDoAmbiente = (nome: string) => !/[/*]/.test(nome) && nome !== 'logs' && !tabelaDeAcesso[nome]?.copiaDe

const colecoes = [...new Set([...Object.keys(papeisQueLeem), ...Object.keys(tabelaDeAcesso)])].filter(ehListaDoAmbiente)

/** O que já foi feito em nome da empresa, em todas as salas: "colaborador (12), posto (3)", ou "" quando nada. */
export default funcao({
  entrada: z.object({ empresaId: z.string().min(1).max(200) }),
  quem: ator => podeMexerNasEmpresas(ator, 'excluir'),
  async executar({ empresaId }, { ator, banco }): Promise<{ resumo: string }> {
    const achados: string[] = []
    for (const colecao of colecoes) {
      const n = await banco.contar(caminhoDaColecao(ator.orgId, colecao), { filtros: [['empresaId', '==', empresaId]] })
      if (n) achados.push(`${nomeDoTipo(colecao)} (${n})`)
    }
    return { resumo: achados.join(', ') }
  },
})
