/*
 * Shows the signature area and chooses between three screens from the URL: the new document form,
 * one document's detail, or the tabbed list. The list reads its documents once, from a start day
 * that the URL can push back, and splits them into trash and the rest. The tabs then share that
 * single reading, with its loading and error state.
 */
import { Plus, Tags } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ehDiaIso } from '@/data/calendario/dias'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useNavegar } from '@/shell/inicio/navegar'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { estaNaLixeira } from '../envelope/guarda'
import { NovoDocumento } from '../enviar/NovoDocumento'
import { EtiquetasEPastas } from '../organizar/EtiquetasEPastas'
import type { Envelope } from '../tipos'
import { inicioDaLista, useDocumentos } from '../useDocumentos'
import { DetalheDoDocumento } from './documento/DetalheDoDocumento'
import { AbaDaLixeira } from './lista/AbaDaLixeira'
import { ABA_DOS_ARQUIVADOS } from './lista/filtrarEnvelopes'
import { ListaDeDocumentos } from './lista/ListaDeDocumentos'
import { useQuemAge } from './useQuemAge'

/**
 * The trash must stay last, because people who are not Admin get the list cut after the second
 * tab.
 */
const ABAS = [
  { valor: 'documentos', rotulo: 'Documentos' },
  { valor: ABA_DOS_ARQUIVADOS, rotulo: 'Arquivados' },
  { valor: 'lixeira', rotulo: 'Lixeira' },
] as const

/** Para que a lista vá tão atrás quanto a data que se escolheu. */
function useDesde() {
  const [parametros] = useParametrosDaUrl()
  const de = parametros.get('de')
  const inicio = inicioDaLista()
  // ISO days compare correctly as text. With a default start of 2025-01-01, a chosen 2024-06-10
  // wins, while 2025-03-01 leaves the default in place: the URL can widen the reading but never
  // narrow it. A missing or malformed day also falls back to the default.
  return ehDiaIso(de) && de < inicio ? de : inicio
}

function Documentos({ aoAbrir }: { aoAbrir: (id: string) => void }) {
  const navegar = useNavegar()
  const { envia, ehAdmin } = useQuemAge()
  // Keeps 'documentos' and the archived tab. useVistaDaTela receives this same reduced list.
  const abas = ehAdmin ? ABAS : ABAS.slice(0, 2)
  const [aba, setAba] = useVistaDaTela('aba', abas)
  const [organizando, setOrganizando] = useState(false)
  const { data, carregando, erro } = useDocumentos(useDesde())
  // Recomputed when data changes, not on each tab switch, so both arrays keep their identity
  // between renders.
  const [daLista, daLixeira] = useMemo(() => {
    const separados: [Envelope[], Envelope[]] = [[], []]
    // The boolean picks the index: 1 is the trash, 0 the list. Archived documents stay in list 0,
    // and ListaDeDocumentos tells them apart by aba.
    for (const envelope of data) separados[estaNaLixeira(envelope) ? 1 : 0].push(envelope)
    return separados
  }, [data])
  // Passed to both tabs, since either one may be showing while the shared reading loads or fails.
  const leitura = { carregando, erro }
  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          envia && (
            <>
              <Botao variante="secundario" icone={<Tags aria-hidden size={16} />} onClick={() => setOrganizando(true)}>
                <span className="max-sm:sr-only">Gerenciar etiquetas</span>
              </Botao>
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => void navegar('/app/assinaturas?novo=1')}>
                Novo documento
              </Botao>
            </>
          )
        }
      />
      <Segmentos rotulo="Documentos" valor={aba} opcoes={abas} aoMudar={setAba} />
      {aba === 'lixeira' ? (
        <AbaDaLixeira envelopes={daLixeira} {...leitura} />
      ) : (
        <ListaDeDocumentos key={aba} aba={aba} envelopes={daLista} {...leitura} aoAbrir={aoAbrir} />
      )}
      <Janela open={organizando} size="xl" title="Etiquetas e pastas" aoFechar={() => setOrganizando(false)}>
        <EtiquetasEPastas />
      </Janela>
    </Pagina>
  )
}

/**
 * The form wins over an open document: with novo=1 in the URL, the doc parameter has no effect on
 * what is shown. The detail is keyed by id, so moving to another document starts it with fresh
 * state instead of keeping an open window from the previous one.
 */
export function AssinaturasPage() {
  const [parametros] = useParametrosDaUrl()
  const { aberto, abrir, voltar } = useRegistroAberto('doc')
  if (parametros.get('novo') === '1') return <NovoDocumento />
  return aberto ? <DetalheDoDocumento key={aberto} id={aberto} aoVoltar={voltar} /> : <Documentos aoAbrir={abrir} />
}
