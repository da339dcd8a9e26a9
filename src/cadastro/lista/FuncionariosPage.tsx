import { ArrowLeft, FileClock } from 'lucide-react'
import { useCallback, useState } from 'react'
import { useSearchParams } from 'react-router'
import { Botao } from '../../data/ui/pagina/Botao'
import { Pagina } from '../../data/ui/pagina/Pagina'
import { Vazio } from '../../data/ui/pagina/Vazio'
import { type EstadoDaLista, LISTA_ABERTA, type MudarLista } from './estadoDaLista'
import { ListaDePessoas } from './ListaDePessoas'

export const FICHA_NOVA = 'nova'

const FichaPorVir = ({ voltar }: { voltar: () => void }) => (
  <Pagina>
    <Vazio
      icone={<FileClock aria-hidden />}
      titulo="A ficha do colaborador ainda não abre nesta versão"
      dica="A lista, as saídas e as ações em massa já funcionam."
      acao={
        <Botao variante="secundario" icone={<ArrowLeft aria-hidden size={16} />} onClick={voltar}>
          Voltar à lista
        </Botao>
      }
    />
  </Pagina>
)

/** A lista dos colaboradores e, com "?ficha=" no endereço, a ficha de um deles. */
export function FuncionariosPage() {
  const [parametros, setParametros] = useSearchParams()
  const [estado, setEstado] = useState<EstadoDaLista>(LISTA_ABERTA)
  const mudar = useCallback<MudarLista>(
    mudanca => setEstado(atual => ({ ...atual, ...(typeof mudanca === 'function' ? mudanca(atual) : mudanca) })),
    [],
  )
  const abrir = useCallback((id: string) => setParametros({ ficha: id }), [setParametros])
  if (parametros.get('ficha')) return <FichaPorVir voltar={() => setParametros({})} />
  return <ListaDePessoas estado={estado} mudar={mudar} abrirFicha={abrir} />
}
