import { podeEscrever, regraDaColecao } from '@nuvem/comum/acesso'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { conferirComOutros } from '@nuvem/servidor/outrosRegistros'
import { tabelaDeAcesso } from '@/acesso'
import type { Ator } from '@/sessao/permissoes/ator'

/**
 * O mesmo banco, para o servidor que grava cadastros a pedido de alguém: nestas coleções, só entra o que as regras das salas
 * deixariam a página dessa pessoa gravar.
 */
export const pelasRegras = (banco: Banco, ator: Ator, colecoes: ReadonlySet<string>): Banco =>
  banco.conferindo(commits =>
    conferirComOutros(commits, (ambiente, mudanca, outro, procurar) => {
      if (ambiente !== ator.orgId || !colecoes.has(mudanca.colecao)) return
      const colecao = caminhoDaColecao(ambiente, mudanca.colecao)
      if (!podeEscrever(regraDaColecao(tabelaDeAcesso, colecao), ator, mudanca, outro, procurar))
        throw recusa('As regras deste cadastro não deixam gravar isto por aqui: faça a mudança na tela dele.')
    }),
  )
