/*
 * Searches everything the person can open from one field. The menu and three portal parts,
 * together with the common questions, form one index that is rebuilt and ranked on each render
 * with text typed. With no text it lists the menu, and with no match it points to the help screen.
 */
import { SearchX } from 'lucide-react'
import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { PERGUNTAS_COMUNS } from '../ajuda/perguntasComuns'
import { CabecalhoDaTela } from './blocos/cabecalhos'
import { VazioDoPortal } from './blocos/estados'
import { BotaoDoPortal, GrupoDeLinhas } from './blocos/kit'
import { CampoDeBusca, LinhaDaLista } from './blocos/listas'
import { usePortal } from './contexto'
import { type AchadoDoPortal, indiceDaBusca, type PartesDaBusca } from './indiceDaBusca'
import { ListaDeTelas } from './ListaDeTelas'
import { useMenuDoPortal } from './useMenuDoPortal'
import { usePortalMeu } from './usePortalMeu'

const MAXIMO = 30

/** Procura nas telas, nos pedidos, nos documentos, nos materiais e na ajuda de quem está no portal. */
export function TelaBuscar() {
  const { ir } = usePortal()
  const [texto, setTexto] = useState('')
  const menu = useMenuDoPortal()
  // The three parts are requested as soon as the screen opens, not at the first letter, because
  // hooks cannot wait behind a condition.
  const partes: PartesDaBusca = {
    ajuda: PERGUNTAS_COMUNS,
    pedidos: usePortalMeu('pedidos').dados,
    documentos: usePortalMeu('documentos').dados,
    materiais: usePortalMeu('materiais').dados,
  }
  // Only the search uses the trimmed text; the field keeps what was typed. Three spaces give "",
  // which still shows the menu.
  const busca = texto.trim()
  // The name is the main text compared and palavras adds further terms. Each result's caminho is
  // also its row key, so two results in the list must not share one.
  const achados = busca
    ? buscarEOrdenar(
        indiceDaBusca(menu, partes),
        busca,
        ({ nome }: AchadoDoPortal) => nome,
        { extraDe: ({ palavras }) => palavras, manterOrdemSemBusca: true },
        MAXIMO,
      )
    : []
  return (
    <>
      <CabecalhoDaTela titulo="Buscar" voltarPara="" semFoco />
      <CampoDeBusca valor={texto} mudar={setTexto} rotulo="Contracheque, uniforme, férias…" autoFoco />
      <p role="status" className="sr-only">
        {busca && pluralizar(achados.length, 'resultado', 'resultados')}
      </p>
      {!busca ? (
        <ListaDeTelas telas={menu} />
      ) : achados.length ? (
        <GrupoDeLinhas rotulo="Resultados">
          {achados.map(({ nome, especie, caminho }) => (
            <LinhaDaLista key={caminho} titulo={nome} apoio={especie} aoClicar={() => ir(caminho)} />
          ))}
        </GrupoDeLinhas>
      ) : (
        <VazioDoPortal
          icone={<SearchX />}
          titulo="Não achei"
          texto="Tente outra palavra ou fale com o RH."
          acao={
            <BotaoDoPortal tipo="segundo" aoClicar={() => ir('ajuda')}>
              Abrir a Ajuda
            </BotaoDoPortal>
          }
        />
      )}
    </>
  )
}
