/*
 * Opens a new count from three choices: everything, some categories or some items. The choice is
 * checked, turned into a descriptive text plus a list of item ids, and sent to the server. On
 * success the dialog closes and the parent receives the id of the new count; on failure it stays
 * open with the choices intact.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { BuscaDeItem } from '../itens/BuscaDeItem'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { localCentralDoAlmoxarifado } from '../saldos/locais'
import { categoriasDoAlmox } from '../saldos/vocabulario'
import type { CategoriaDoAlmox } from '../tiposDoMaterial'

const O_QUE_CONTAR = { tudo: 'Tudo', categorias: 'Categorias', itens: 'Alguns itens' }
/**
 * Limit, in characters, for describing the scope by the names of the items.
 */
const MAIOR_ESCOPO = 200

interface Props {
  cadastro: CadastroDoAlmox
  aoFechar: () => void
  aoAbrir: (contagemId: string) => void
}

export function NovaContagem({ cadastro, aoFechar, aoAbrir }: Props) {
  const { itens, itensPorId, locais } = cadastro
  const [localId, setLocalId] = useState(localCentralDoAlmoxarifado.id)
  const [oQue, setOQue] = useState<keyof typeof O_QUE_CONTAR>('tudo')
  const [categorias, setCategorias] = useState<readonly CategoriaDoAlmox[]>([])
  // Item ids in the order they were picked. Adding goes through a Set, so picking the same item
  // twice keeps one entry and the list keys stay unique.
  const [escolhidos, setEscolhidos] = useState<readonly string[]>([])
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  // Just the mode in use can produce an error: categories left empty do not block a count of
  // everything, even if that mode was visited before.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    categorias: oQue === 'categorias' && !categorias.length && 'Escolha ao menos uma categoria.',
    itens: oQue === 'itens' && !escolhidos.length && 'Escolha ao menos um item.',
  }))

  // Gives the text people will read and the ids the server will count. An empty id list stands for
  // the whole warehouse, so it is a valid answer in the 'tudo' mode alone.
  function recorte(): { escopo: string; itemIds: string[] } {
    if (oQue === 'tudo') return { escopo: 'Todo o almoxarifado', itemIds: [] }
    if (oQue === 'itens') {
      const nomes = escolhidos.map(id => itensPorId.get(id)?.nome).join(', ')
      const quantos = pluralizar(escolhidos.length, 'item', 'itens')
      // Names are used while they fit: a joined text of 200 characters is kept, and one of 201
      // gives way to the number of items. The ids are sent in full either way.
      return { escopo: nomes.length <= MAIOR_ESCOPO ? nomes : quantos, itemIds: [...escolhidos] }
    }
    // The text follows the order of `categoriasDoAlmox`, not the order of ticking. Items without a
    // category count as 'outros', so ticking that one includes them.
    return {
      escopo: categoriasDoAlmox
        .filter(({ valor }) => categorias.includes(valor))
        .map(({ rotulo }) => rotulo)
        .join(', '),
      itemIds: itens.filter(({ categoria = 'outros' }) => categorias.includes(categoria)).map(({ id }) => id),
    }
  }

  async function abrir() {
    if (cobrarErros()) return
    // Kept outside the callback because the callback's return value is already taken by the
    // success sentence.
    let contagemId = ''
    // The empty-category error is thrown inside `gravar` so that it is reported in the same way as
    // a server failure. It happens before the call, so no count is created.
    const feito = await gravar(async () => {
      const { escopo, itemIds } = recorte()
      // Sem itens, o servidor contaria tudo.
      if (oQue !== 'tudo' && !itemIds.length) throw new Error('Não há item destas categorias no cadastro.')
      const { id, numero } = await chamarAlmoxarifado({ acao: 'contagemAbrir', localId, escopo, itemIds })
      contagemId = id
      return `Contagem ${numero} aberta.`
    })
    // A failed attempt ends here, which keeps the dialog open and avoids passing on an empty id.
    if (!feito) return
    aoFechar()
    aoAbrir(contagemId)
  }

  return (
    <Janela
      open
      title="Nova contagem"
      subtitulo="Quem conta não vê o saldo. O material pode continuar a entrar e sair enquanto se conta."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Começar', fazendo: 'Abrindo…', gravando, aoClicar: abrir }}
    >
      <div className="flex flex-col gap-4">
        {locais.length > 1 && (
          <CampoForm label="Almoxarifado">
            <Selecao value={localId} opcoes={locais} aoEscolher={setLocalId} />
          </CampoForm>
        )}
        <GrupoForm label="O que contar">
          <Segmentos rotulo="O que contar" valor={oQue} opcoes={O_QUE_CONTAR} aoMudar={setOQue} />
        </GrupoForm>
        {oQue === 'categorias' && (
          <GrupoForm label="Categorias" required error={erros.categorias}>
            <div className="grid grid-cols-2 gap-x-4">
              {categoriasDoAlmox.map(({ valor, rotulo }) => (
                <LinhaDeMarcar
                  key={valor}
                  checked={categorias.includes(valor)}
                  aoMudar={sim => setCategorias(sim ? [...categorias, valor] : categorias.filter(um => um !== valor))}
                >
                  {rotulo}
                </LinhaDeMarcar>
              ))}
            </div>
          </GrupoForm>
        )}
        {oQue === 'itens' && (
          <GrupoForm label="Itens" required error={erros.itens}>
            <BuscaDeItem itens={itens} aoEscolher={({ id }) => setEscolhidos([...new Set([...escolhidos, id])])} />
            <ul className="mt-2 divide-y divide-slate-100">
              {escolhidos.map(id => (
                <li key={id} className="flex items-center gap-2 text-sm">
                  <span className="min-w-0 flex-1 truncate">{itensPorId.get(id)?.nome}</span>
                  <BotaoIcone
                    title={`Tirar ${itensPorId.get(id)?.nome}`}
                    onClick={() => setEscolhidos(escolhidos.filter(um => um !== id))}
                  >
                    <X aria-hidden size={16} />
                  </BotaoIcone>
                </li>
              ))}
            </ul>
          </GrupoForm>
        )}
      </div>
    </Janela>
  )
}
