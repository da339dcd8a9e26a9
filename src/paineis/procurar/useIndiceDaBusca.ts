/*
 * Gathers everything this person can find into one index: menu screens, help tasks and the records
 * their permissions allow. Permissions are settled first, and each collection is then read or
 * replaced by `semColecao`, so the hooks run in the same order on every render. The readings feed
 * a memoised index that is rebuilt only when one of its sources changes. Loading and failure are
 * reported beside the index, which is available meanwhile with whatever has arrived.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { podeVerAjuda } from '@/comunicacao/ajuda/naTela/podeVerAjuda'
import { useConteudoDaAjuda } from '@/comunicacao/ajuda/useConteudoDaAjuda'
import { somarMeses } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { podeLerColecao } from '@/data/leituras/portao'
import { semColecao } from '@/data/leituras/referencias'
import { statusEmAberto } from '@/faturamento/fatura/janelaDasFaturas'
import type { Fatura } from '@/faturamento/tipos'
import { useAuth } from '@/sessao/contexto'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { leDadosDaTela, podeLerFichaCompleta } from '@/sessao/permissoes/direitos'
import { agruparPorSecao } from '@/shell/casca/menuDaPessoa'
import { useItensDoMenu } from '@/shell/casca/useItensDoMenu'
import { acoesDosArtigos } from './acoesDosArtigos'
import { type CadastrosPesquisaveis, cadastrosPesquisaveis } from './cadastrosPesquisaveis'
import { itemDaFatura, itemDaPessoa, itemDoCliente, itemDoContrato, itemDoPosto } from './registrosDaBusca'
import { indiceDeTelas } from './telasDaBusca'
import type { CadastroPesquisavel, EntradaDeTela, IndiceDaBusca } from './tipos'

/** As telas do menu desta pessoa. */
function useTelasDaPessoa(): EntradaDeTela[] {
  const noMenu = useItensDoMenu()
  return useMemo(
    () => indiceDeTelas(agruparPorSecao(noMenu).map(({ titulo, itens }) => ({ title: titulo, items: itens }))),
    [noMenu],
  )
}

function useCadastrosDaPessoa(): CadastrosPesquisaveis {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  return useMemo(
    () =>
      cadastrosPesquisaveis({
        role,
        podeAbrir: abridorDeTelas(role, permissoes, isSuperAdmin),
        // Without an actor nothing can be read, and any answer other than "assina" counts as no.
        leColecao: colecao => !!ator && podeLerColecao(colecao, ator) === 'assina',
        leFichaCompleta: podeLerFichaCompleta(role, permissoes, isSuperAdmin),
        leDadosDaTela: leDadosDaTela(role, permissoes?.papeisExtras, isSuperAdmin),
      }),
    [ator, role, permissoes, isSuperAdmin],
  )
}

/** As que ainda se devem, e as do último ano: mais atrás, quem procura vai à lista. */
function useFaturasRecentes(le: boolean) {
  const colecao = le ? 'faturas' : semColecao
  // Two readings, because an unpaid invoice counts however old it is, while the others count by
  // due date. One three years overdue comes only from the first, one paid last month only from the
  // second.
  const abertas = useCollection(colecao, onde('status', 'in', [...statusEmAberto]))
  const doAno = useCollection(colecao, onde('dataVencimento', '>=', somarMeses(diaDeHoje(), -12)))
  // An open invoice due within the year comes in both readings; the Map by id leaves it once, in
  // its first position.
  const data = useMemo(
    (): Fatura[] => [...new Map([...abertas.data, ...doAno.data].map(fatura => [fatura.id, fatura])).values()],
    [abertas.data, doAno.data],
  )
  return { data, ...juntarLeituras(abertas, doAno) }
}

/** Tudo o que esta pessoa pode achar. Enquanto não está ativo, nada se lê. */
export function useIndiceDaBusca(ativo: boolean) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const telas = useTelasDaPessoa()
  const cadastros = useCadastrosDaPessoa()
  const ajuda = useConteudoDaAjuda(ativo)
  const { visiveis } = ajuda

  // A register missing from `cadastros` is one this person may not search, so it is not read even
  // while active.
  const le = (cadastro: CadastroPesquisavel | undefined) => ativo && !!cadastro
  // Clients are read if any of these four is searchable, because posts, contracts and invoices
  // show the client's name. That alone doesn't make clients searchable: their group still depends
  // on `cadastros.clientes`.
  const comCliente = le(cadastros.clientes ?? cadastros.postos ?? cadastros.contratos ?? cadastros.faturas)
  // The collection comes from the register, since someone without access to full records reads the
  // reduced one.
  const pessoas = useCollection(
    le(cadastros.pessoas) ? (cadastros.pessoas!.colecao as 'funcionarios' | 'funcionarios_quadro') : semColecao,
  )
  const clientes = useCollection(comCliente ? 'clientes' : semColecao)
  const postos = useCollection(le(cadastros.postos) ? 'postos' : semColecao)
  const contratos = useCollection(le(cadastros.contratos) ? 'contratos' : semColecao)
  const faturas = useFaturasRecentes(le(cadastros.faturas))

  // The tasks receive the screens by key, so that each can be matched to one this person has in
  // the menu.
  const acoes = useMemo(
    () =>
      acoesDosArtigos(visiveis, new Map(telas.map(tela => [tela.chave, tela])), {
        painel: podeVerAjuda(role, permissoes, isSuperAdmin),
        central: abridorDeTelas(role, permissoes, isSuperAdmin)('central-ajuda'),
      }),
    [visiveis, telas, role, permissoes, isSuperAdmin],
  )
  // A register that is not allowed stays undefined in the index, unlike one that is allowed but
  // empty, which gives an empty list.
  const indice = useMemo((): IndiceDaBusca => {
    // While clients are still loading this map is empty, so posts and contracts appear without a
    // client name and gain it on the next rebuild.
    const nomes = new Map(clientes.data.map(({ id, nome }) => [id, nome]))
    const { pessoas: p, postos: o, clientes: c, contratos: t, faturas: f } = cadastros
    return {
      telas,
      acoes,
      cadastros: {
        pessoas: p && pessoas.data.map(itemDaPessoa(p)),
        postos: o && postos.data.map(itemDoPosto(o, nomes)),
        clientes: c && clientes.data.map(itemDoCliente(c)),
        contratos: t && contratos.data.map(itemDoContrato(t, nomes)),
        faturas: f && faturas.data.map(itemDaFatura(f, nomes)),
      },
    }
  }, [telas, acoes, cadastros, pessoas.data, postos.data, clientes.data, contratos.data, faturas.data])
  // One failed reading is enough to set `falhou`, but the others stay in the index.
  const { carregando, erro } = juntarLeituras(pessoas, clientes, postos, contratos, faturas)
  return {
    indice,
    cadastros,
    carregando: ajuda.carregando || carregando,
    falhou: ajuda.erro !== null || erro !== null,
  }
}
