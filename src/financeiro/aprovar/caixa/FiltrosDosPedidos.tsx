/*
 * Renders the filter bar of the approval list and wraps the list itself as children. The options
 * for type, company, requester and payee come from pedidos, and total is its length, so pedidos
 * has to be the list before filtering, while mostrando is the count after it. No filter state
 * lives here: values are read from filtros, and each edit goes out through mudar with just the key
 * that changed.
 */
import type { ReactNode } from 'react'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { type Opcoes, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useNomeDaEmpresa } from '../useNomeDaEmpresa'
import { type PedidoNaCaixa, rotulosDosTipos } from './caixa'
import { FAIXAS_DE_VENCIMENTO, type FiltrosDaCaixa, SEM_FILTROS } from './listaDePedidos'

interface Props {
  pedidos: readonly PedidoNaCaixa[]
  mostrando: number
  filtros: FiltrosDaCaixa
  mudar: (mudanca: FiltrosDaCaixa) => void
  /** A ordem e os grupos da lista. */
  children: ReactNode
  acoes: ReactNode
}

/**
 * The ids are text, as in the other lists; Number turns '5' back into 5 on the way out to
 * esperaMinDias.
 */
const ESPERAS = [2, 5, 10].map(dias => ({ id: String(dias), nome: `${dias} dias ou mais` }))

export function FiltrosDosPedidos({ pedidos, mostrando, filtros, mudar, children, acoes }: Props) {
  const nomeDaEmpresa = useNomeDaEmpresa()
  // Builds the props of one drop-down. String turns a stored 5 into '5', which matches an id in
  // ESPERAS, and ler does the reverse, so a filter whose value is not text needs its own ler.
  const lista = (
    rotulo: string,
    chave: keyof FiltrosDaCaixa,
    opcoes: Opcoes,
    ler: (id: string) => unknown = String,
  ) => ({
    rotulo,
    opcoes,
    ordenar: false,
    valor: String(filtros[chave] || ''),
    aoMudar: (id: string) => mudar({ [chave]: ler(id) }),
  })
  // Cents pass straight through in both directions. A limit of 0 counts as no limit, both in
  // maisEmUso and in filtrarPedidos.
  const limite = (nome: string, chave: 'valorMinCentavos' | 'valorMaxCentavos') => (
    <CampoDeFiltro nome={nome}>
      <CampoDinheiro aria-label={nome} valueCents={filtros[chave]} aoMudar={v => mudar({ [chave]: v })} />
    </CampoDeFiltro>
  )
  return (
    <FiltrosDaLista
      filtros={[
        lista(
          'Tipo',
          'tipo',
          opcoesDistintas(
            pedidos,
            p => p.tipo,
            (_, p) => rotulosDosTipos[p.tipo],
          ),
        ),
        lista(
          'Empresa',
          'empresa',
          opcoesDistintas(pedidos, p => p.empresaId, nomeDaEmpresa),
        ),
        lista('Vencimento', 'vencimento', FAIXAS_DE_VENCIMENTO),
        lista(
          'Quem pediu',
          'solicitante',
          opcoesDosValores(pedidos, p => p.solicitanteNome),
        ),
        lista(
          'Quem recebe',
          'contraparte',
          opcoesDosValores(pedidos, p => p.contraparte),
        ),
        lista('Na fila há', 'esperaMinDias', ESPERAS, id => Number(id) || null),
      ]}
      mostrando={mostrando}
      total={pedidos.length}
      nomeDoItem={['pedido', 'pedidos']}
      maisEmUso={!!(filtros.soComAviso || filtros.valorMinCentavos || filtros.valorMaxCentavos)}
      aoLimpar={() => mudar(SEM_FILTROS)}
      acoes={acoes}
      mais={
        <>
          {limite('Valor mínimo', 'valorMinCentavos')}
          {limite('Valor máximo', 'valorMaxCentavos')}
          <LinhaDeMarcar checked={!!filtros.soComAviso} aoMudar={soComAviso => mudar({ soComAviso })}>
            Só com aviso
          </LinhaDeMarcar>
        </>
      }
    >
      {children}
    </FiltrosDaLista>
  )
}
