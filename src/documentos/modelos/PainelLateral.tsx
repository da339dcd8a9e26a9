/*
 * Shows one part of a model's side panel at a time, while the parent owns both the open part and
 * the model being edited. Changes flow back through the callbacks, and no copy of the model is
 * edited here. PapelDeExemplo needs just a model and the companies, so the list page can also show
 * a paper without the editor.
 */
import { useDeferredValue } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { listaDasOpcoes } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useMarcaDaCarta } from '../cartas/useMarcaDaCarta'
import { valoresDeExemplo } from './campos/preencher'
import { VersoesDoModelo } from './guardar/VersoesDoModelo'
import type { ModeloDeDocumento } from './modelo'
import { PainelDeCampos } from './paineis/PainelDeCampos'
import { PainelDePerguntas } from './paineis/PainelDePerguntas'
import { PainelDoModelo } from './paineis/PainelDoModelo'
import { PreviaDoPapel } from './papel/PreviaDoPapel'
import { papelDoDocumento } from './papel/papelDoDocumento'

/**
 * Just these parts have a tab. When parte is papel or versoes no option matches it, and picking a
 * tab calls mostrar, which is how the reader leaves that view.
 */
const PARTES = { campos: 'Campos', perguntas: 'Perguntar ao emitir', documento: 'Documento' }
/** O papel e as versões abrem-se pelos botões do alto: as abas, todas juntas, não caberiam. */
export type ParteDoPainel = keyof typeof PARTES | 'papel' | 'versoes'

interface Props {
  id: string | null
  modelo: ModeloDeDocumento
  mudar: (modelo: ModeloDeDocumento, texto?: string) => void
  empresas: readonly Empresa[]
  parte: ParteDoPainel
  mostrar: (parte: ParteDoPainel) => void
  inserir: (chave: string) => void
  criarPergunta: () => void
  restaurar: (modelo: ModeloDeDocumento, versao: number) => void
}

/** Como o papel sai, com valores de exemplo. */
export function PapelDeExemplo({ modelo, empresas }: Pick<Props, 'modelo' | 'empresas'>) {
  const marcaDe = useMarcaDaCarta(empresas)
  // Redesenhar a folha a cada letra faria a escrita esperar.
  const aMostrar = useDeferredValue(modelo)
  // The brand is looked up by the model's own company, else by the first in the list, else by an
  // empty id when there are no companies. Layout and example values both come from the deferred
  // copy, so the text and its fields belong to the same moment.
  const html = papelDoDocumento({
    modelo: aMostrar,
    valores: valoresDeExemplo(aMostrar.campos),
    marca: marcaDe({ empresaId: aMostrar.empresaId ?? empresas[0]?.id ?? '' }),
  })
  return <PreviaDoPapel html={html} titulo={`Papel: ${modelo.nome}`} />
}

export function PainelLateral({ parte, mostrar, ...props }: Props) {
  const { id, modelo, mudar, empresas, inserir, criarPergunta, restaurar } = props
  return (
    <div className="flex flex-col gap-4">
      <Segmentos rotulo="Painel" valor={parte} opcoes={listaDasOpcoes(PARTES)} aoMudar={mostrar} />
      {parte === 'campos' && <PainelDeCampos modelo={modelo} inserir={inserir} criarPergunta={criarPergunta} />}
      {parte === 'perguntas' && <PainelDePerguntas modelo={modelo} mudar={mudar} />}
      {parte === 'documento' && <PainelDoModelo modelo={modelo} mudar={mudar} empresas={empresas} />}
      {parte === 'papel' && <PapelDeExemplo modelo={modelo} empresas={empresas} />}
      {parte === 'versoes' && <VersoesDoModelo id={id} atual={modelo} restaurar={restaurar} />}
    </div>
  )
}
