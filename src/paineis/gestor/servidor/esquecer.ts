import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Esquecimento, QuemSai } from '@/cadastro/servidor/esquecimentos'
import { emLotes } from '@/cadastro/servidor/fichas'
import { chaveDaPessoa } from './achados'

/** Quem se apaga do cadastro sai também do que o Gestor disse dela, que não é história sua: foi só um aviso a outros. */
async function sairDoGestor(contexto: Contexto, { fichas, nomes = [] }: QuemSai): Promise<void> {
  const { ator, banco } = contexto
  const raiz = `orgs/${ator.orgId}`
  const comecos = fichas.map(id => chaveDaPessoa(id, ''))
  const ehDela = (chave = '') => comecos.some(comeco => chave.startsWith(comeco))

  for await (const pagina of banco.paginas(`${raiz}/gestor_cobrancas`)) {
    const falamDela = pagina.filter(({ itens }) => itens.some(({ chave }) => ehDela(chave)))
    await emLotes(contexto, falamDela, (lote, { id, itens, frase }) => {
      const caminho = `${raiz}/gestor_cobrancas/${id}` as const
      const ficam = itens.filter(({ chave }) => !ehDela(chave))
      // A frase cita o primeiro: passa a citar o que ficou em primeiro.
      if (ficam.length)
        lote.atualizar(caminho, { itens: ficam, frase: frase.replace(itens[0]!.texto, () => ficam[0]!.texto) })
      else lote.apagar(caminho)
    })
  }

  for await (const pagina of banco.paginas(`${raiz}/gestor_relatorios`)) {
    const falamDela = pagina.filter(({ linhas }) =>
      linhas.some(
        ({ chaves = [], responsaveis }) => chaves.some(ehDela) || responsaveis.some(um => nomes.includes(um)),
      ),
    )
    await emLotes(contexto, falamDela, (lote, { id, linhas }) =>
      lote.atualizar(`${raiz}/gestor_relatorios/${id}`, {
        linhas: linhas.map(({ chaves = [], ...linha }) => ({
          ...linha,
          itens: linha.itens.filter((_, i) => !ehDela(chaves[i])),
          chaves: chaves.filter(chave => !ehDela(chave)),
          responsaveis: linha.responsaveis.map(um => (nomes.includes(um) ? 'usuário removido' : um)),
        })),
      }),
    )
  }
}

// Antes dos registros dela: os relatórios dizem de quem se cobrou, e é o perfil que diz com que nome entrava.
export const esquecer: Esquecimento = { antes: sairDoGestor }
