/*
 * Text field for a CID code that suggests matches as the user types and checks the text against
 * the CID-10 table. The table loads only when first needed and then stays in local state; until it
 * arrives the suggestions are empty, but typing still works. The text itself belongs to the
 * parent: a keystroke or a chosen suggestion goes up through aoMudar and comes back as valor, from
 * which suggestions, description and warning are derived.
 */
import { useDeferredValue, useEffect, useMemo, useRef, useState } from 'react'
import type { TabelaCid10 } from '@/data/tabelas/carregadas'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import type { PropsDoControle } from '@/data/ui/formulario/controle'
import { CampoComLista } from '@/data/ui/listas/CampoComLista'
import { lerCid } from '../atestado'
import { buscarNaCid10, descricaoDoCid } from '../saude/cid/cid10'
import { carregarTabelaCid10 } from '../saude/cid/useTabelaCid10'

const SUGESTOES = 12
/** O clique numa sugestão tem de chegar antes de a lista sumir. */
const ESPERA_PARA_FECHAR_MS = 150

interface Props extends PropsDoControle {
  valor: string
  aoMudar: (texto: string) => void
  /** Vêm antes dos outros na busca por palavras. */
  preferidos?: ReadonlySet<string>
}

export const CampoCid = comoCampo(function CampoCid({ valor, aoMudar, preferidos, ...resto }: Props) {
  const [tabela, setTabela] = useState<TabelaCid10 | null>(null)
  const [falha, setFalha] = useState('')
  const [aberta, setAberta] = useState(false)
  const [focos, setFocos] = useState(0)
  const fechando = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Zero for an empty field nobody has touched, so merely opening the form does not load the
  // table; 1 when a value is already there. Each focus raises the number, which reruns the effect
  // below and retries a failed load while tabela is still null.
  const pedida = focos || Number(!!valor)
  useEffect(() => {
    if (pedida && !tabela) carregarTabelaCid10().then(setTabela, (erro: Error) => setFalha(erro.message))
  }, [pedida, tabela])

  // The search runs on the deferred text so that typing stays responsive; suggestions may lag
  // briefly behind the field.
  const busca = useDeferredValue(valor)
  const sugestoes = useMemo(
    () =>
      (tabela ? buscarNaCid10(tabela, busca, SUGESTOES, preferidos) : []).map(({ codigo, descricao }) => ({
        id: codigo,
        nome: codigo,
        detalhe: descricao,
        emNegrito: true,
      })),
    [tabela, busca, preferidos],
  )
  const { cid } = lerCid(valor)
  const descricao = tabela && cid && descricaoDoCid(tabela, cid)
  // Once the table is loaded, only a recognised code missing from it is warned about, and an
  // earlier load failure is ignored.
  const aviso = tabela
    ? cid && !descricao && 'Este código não está na CID-10 oficial — confira o atestado (pode ser erro de digitação).'
    : falha && `A busca na tabela não carregou (${falha}) — pode digitar o código mesmo assim.`

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só ouve o campo de dentro perder o foco.
    <div
      className="flex flex-col gap-1"
      onBlur={() => {
        fechando.current = setTimeout(() => setAberta(false), ESPERA_PARA_FECHAR_MS)
      }}
    >
      <CampoComLista
        {...resto}
        aberta={aberta}
        sugestoes={sugestoes}
        texto={valor}
        rotulo="CID"
        classeDoCampo="campo"
        placeholder="Código ou palavra (ex.: M54.5 ou lombar)"
        aoDigitar={texto => {
          setAberta(true)
          aoMudar(texto)
        }}
        aoFocar={() => {
          // Regaining focus within the delay cancels the pending close, which would otherwise shut
          // the list on an active field.
          clearTimeout(fechando.current)
          setFocos(n => n + 1)
        }}
        aoAbrir={() => setAberta(true)}
        aoFechar={() => setAberta(false)}
        aoEscolher={({ id }) => aoMudar(id)}
      />
      {descricao && (
        <p className="text-xs text-slate-600">
          {cid} — {descricao}
        </p>
      )}
      {aviso && <p className="text-xs text-amber-800">{aviso}</p>}
    </div>
  )
})
