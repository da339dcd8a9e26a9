/*
 * Times a search over screens, people and posts as three names are typed one letter at a time. The
 * index is built before the inner function is returned, which leaves that function with nothing
 * but the searches.
 */
import { medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import type { Funcionario } from '@/cadastro/tipos'
import type { Posto } from '@/escalas/tipos'
import { secoesDoMenu } from '@/sessao/permissoes/registro'
import { buscarNoSistema } from './buscarNoSistema'
import { itemDaPessoa, itemDoPosto } from './registrosDaBusca'
import { indiceDeTelas } from './telasDaBusca'
import type { IndiceDaBusca } from './tipos'

/** A última não é de ninguém: procura-se até o fim, com erros e tudo. */
const NOMES = ['maria da silva', 'adriano castro', 'mariza da silvva']

export const medir: Medir = () =>
  medirCrescimento('uma tecla na busca do sistema', acervo => {
    const indice: IndiceDaBusca = {
      telas: indiceDeTelas(secoesDoMenu),
      acoes: [],
      cadastros: {
        pessoas: acervo<Funcionario>('funcionarios').map(
          itemDaPessoa({ tipo: 'pessoas', colecao: 'funcionarios', destino: 'funcionarios' }),
        ),
        postos: acervo<Posto>('postos').map(
          itemDoPosto({ tipo: 'postos', colecao: 'postos', destino: 'postos' }, new Map()),
        ),
      },
    }
    return () => {
      // Starts at three letters: a name of 14 characters gives 12 searches, from its first three
      // letters up to the whole name, spaces included.
      for (const nome of NOMES) for (let i = 3; i <= nome.length; i++) buscarNoSistema(indice, nome.slice(0, i))
    }
  })
