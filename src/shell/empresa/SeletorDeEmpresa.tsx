/*
 * Offers the header's company choice as a menu, reading and writing it through `useEmpresa`. The
 * empty id stands for all companies throughout.
 */
import { Building2 } from 'lucide-react'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { type EmpresaDoCabecalho, useEmpresa } from '@/sessao/empresa'

const comSituacao = ({ nome, ativo }: EmpresaDoCabecalho) => (ativo === false ? `${nome} (desativada)` : nome)

export function SeletorDeEmpresa() {
  const { empresasVisiveis, empresaSelecionada, setEmpresaSelecionada, podeVerTodas } = useEmpresa()
  // With one company or none there is nothing to choose.
  if (empresasVisiveis.length <= 1) return null

  // The menu entry for all companies gets the id `todas`, but its click still sends the empty
  // string.
  const item = (id: string, rotulo: string): AcaoDoMenu => ({
    id: id || 'todas',
    rotulo,
    marcado: id === empresaSelecionada,
    aoClicar: () => setEmpresaSelecionada(id),
  })
  const escolhida = empresasVisiveis.find(e => e.id === empresaSelecionada)
  // A selected id missing from the visible list, as a company fixed by the address can be, shows
  // the plain word "Empresa" instead of claiming that all are selected.
  const rotulo = empresaSelecionada ? (escolhida ? comSituacao(escolhida) : 'Empresa') : 'Todas as empresas'
  return (
    // No celular basta o ícone: o lugar da seta é do nome da tela.
    <div className="max-sm:[&>div>button>svg:last-child]:hidden">
      <MenuDeAcoes
        icone={<Building2 aria-hidden size={16} className={escolhida ? 'text-marca-600' : 'text-slate-500'} />}
        rotulo={<span className="max-w-48 truncate max-md:sr-only">{rotulo}</span>}
        rotuloAcessivel={`Empresa: ${rotulo}`}
        itens={[
          ...(podeVerTodas ? [{ ...item('', 'Todas as empresas'), separado: true }] : []),
          ...empresasVisiveis.map(e => item(e.id, comSituacao(e))),
        ]}
      />
    </div>
  )
}
