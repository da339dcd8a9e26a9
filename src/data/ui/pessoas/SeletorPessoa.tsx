import { ChevronDown, X } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { comoCampo } from '../formulario/CampoForm'
import type { PropsDoControle } from '../formulario/controle'
import { SEM_CADASTRO } from '../formulario/semCadastro'
import { buscarEOrdenar } from '../listas/busca'
import { CampoComLista, type Sugestao } from '../listas/CampoComLista'
import { BotaoIcone } from '../pagina/Botao'

export interface OpcaoDePessoa extends Sugestao {
  inativo?: boolean
}

interface PropsDoSeletor extends PropsDoControle {
  opcoes: readonly OpcaoDePessoa[]
  valor: string
  aoMudar: (id: string) => void
  permiteVazio?: boolean
  placeholder?: string
  /** O que dizer a quem abre a lista sem ninguém nela, quando não é do quadro que ela vem. */
  semNinguem?: ReactNode
  abrirAoMontar?: boolean
  /** Nome para quem não vê a tela, quando não há um rótulo apontando para o campo. */
  rotulo?: string
  className?: string
}

/** Uma pessoa só, achada pelo nome, pela matrícula ou pelo cargo. */
export const SeletorPessoa = comoCampo(function SeletorPessoa({
  opcoes,
  valor,
  aoMudar,
  permiteVazio = false,
  placeholder = 'Buscar pelo nome...',
  semNinguem = SEM_CADASTRO.colaborador,
  abrirAoMontar = false,
  rotulo,
  className,
  ...resto
}: PropsDoSeletor) {
  const [aberta, setAberta] = useState(abrirAoMontar)
  // Nula enquanto ninguém digita: o campo mostra a pessoa escolhida.
  const [busca, setBusca] = useState<string | null>(null)
  const escolhida = opcoes.find(opcao => opcao.id === valor)
  const achadas = useMemo(
    () => (aberta ? buscarEOrdenar(opcoes, busca ?? '', opcao => opcao.nome, { extraDe: opcao => opcao.detalhe }) : []),
    [aberta, opcoes, busca],
  )

  function fechar() {
    setAberta(false)
    setBusca(null)
  }

  return (
    <CampoComLista
      {...resto}
      rotulo={rotulo}
      placeholder={placeholder}
      className={className}
      classeDoCampo="campo pr-11"
      texto={busca ?? escolhida?.nome ?? ''}
      aoDigitar={texto => {
        setAberta(true)
        setBusca(texto)
        if (texto === '' && permiteVazio) aoMudar('')
      }}
      aberta={aberta}
      aoAbrir={() => setAberta(true)}
      aoFechar={fechar}
      aoFocar={campo => campo.select()}
      focarAoMontar={abrirAoMontar}
      sugestoes={achadas}
      // Sem nada digitado, Enter não troca a pessoa pela primeira da lista.
      marcaInicial={busca ? 0 : -1}
      escolhido={valor}
      aoEscolher={opcao => aoMudar(opcao.id)}
      acaoDe={opcao => opcao.inativo && 'inativo'}
      vazia={busca ? `Ninguém encontrado para “${busca}”.` : semNinguem}
    >
      {focar =>
        permiteVazio && valor ? (
          <BotaoIcone
            title="Limpar a escolha"
            onClick={() => {
              aoMudar('')
              setBusca(null)
              focar()
            }}
            className="absolute inset-y-0 right-0"
          >
            <X aria-hidden size={16} />
          </BotaoIcone>
        ) : (
          <ChevronDown
            aria-hidden
            size={16}
            className="pointer-events-none absolute inset-y-0 right-2 my-auto text-slate-500"
          />
        )
      }
    </CampoComLista>
  )
})
