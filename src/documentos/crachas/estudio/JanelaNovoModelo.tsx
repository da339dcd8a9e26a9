/*
 * Dialog that collects the company, name, colour, vigilante choice and starting design for a new
 * badge model. The previews and the final model both come from modeloDoPronto, so a change of
 * colour or of the vigilante choice shows in every design before one is picked. On confirm the
 * model is handed to aoCriar; the dialog does not call aoFechar itself at that point.
 */
import { useMemo, useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { juntarClasses } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { estiloDosCartoes } from '../desenho/estiloDosCartoes'
import { htmlDoCartaoLido } from '../desenho/htmlDoCartao'
import { COR_DOS_PRONTOS, modeloDoPronto, modelosProntos } from '../prontos/modelosProntos'
import type { ModeloDeCracha } from '../tipos'
import { Cor } from './controles'

interface Props {
  empresas: readonly Empresa[]
  aoCriar: (modelo: ModeloDeCracha) => void
  aoFechar: () => void
}

export function JanelaNovoModelo({ empresas, aoCriar, aoFechar }: Props) {
  // A single company is preselected; with none or several the user has to choose. The list is read
  // for this only on the first render, so a later change to empresas does not alter the choice.
  const [empresaId, setEmpresaId] = useState(empresas.length === 1 ? empresas[0]!.id : '')
  const [nome, setNome] = useState('')
  const [cor, setCor] = useState(COR_DOS_PRONTOS)
  const [paraVigilante, setParaVigilante] = useState(false)
  // Relies on there being at least one ready-made design.
  const [prontoId, setProntoId] = useState(modelosProntos[0]!.id)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    empresaId: !empresaId && 'Escolha a empresa deste crachá.',
  }))
  const empresa = empresas.find(({ id }) => id === empresaId)
  // Every design is redrawn when the colour, the vigilante choice or the company changes. The name
  // is not a dependency, so typing it does not rebuild the drawings.
  const previas = useMemo(
    () =>
      modelosProntos.map(pronto => {
        // Name and company id stay blank because this model is used only for its drawing; the
        // company's data is passed separately in dados.
        const modelo = modeloDoPronto(pronto, { cor, paraVigilante, nome: '', empresaId: '' }, 'previa')
        const dados = empresa ? { empresa } : {}
        // Both heights fit the slot the buttons reserve: h-51 is 204 px at Tailwind's default
        // spacing, against 200 px for a portrait card.
        const alturaPx = modelo.orientacao === 'retrato' ? 200 : 126
        return { ...pronto, html: htmlDoCartaoLido(modelo, 'frente', { modo: 'editor', dados, escala: { alturaPx } }) }
      }),
    [cor, paraVigilante, empresa],
  )

  function criar() {
    // A true result means a required answer is missing, so nothing is created.
    if (cobrarErros()) return
    // prontoId only ever takes ids from modelosProntos, so the search finds a match.
    const pronto = modelosProntos.find(({ id }) => id === prontoId)!
    // The name goes on as typed, even when blank.
    aoCriar(modeloDoPronto(pronto, { cor, paraVigilante, nome, empresaId }))
  }
  return (
    <Janela
      open
      size="lg"
      title="Novo modelo de crachá"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Abrir no estúdio', aoClicar: criar }}
    >
      <style>{estiloDosCartoes}</style>
      <div className="grid gap-3 sm:grid-cols-2">
        <CampoForm label="Empresa" required error={erros.empresaId}>
          <Selecao opcoes={empresas} vazio="Escolha" value={empresaId} aoEscolher={setEmpresaId} />
        </CampoForm>
        <CampoForm label="Nome do modelo" hint="Vazio, fica o nome do desenho.">
          <CampoTexto value={nome} maxLength={80} aoMudar={setNome} />
        </CampoForm>
        <Cor rotulo="Cor" valor={cor} aoMudar={setCor} />
        <LinhaDeMarcar
          checked={paraVigilante}
          aoMudar={setParaVigilante}
          detalhe="Com a CNV e a validade dela, como a lei pede."
        >
          Crachá de vigilante
        </LinhaDeMarcar>
      </div>
      <fieldset className="mt-4">
        <legend className="mb-2 text-sm font-medium text-slate-700">Desenho</legend>
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">
          {previas.map(({ id, nome: desenho, html }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === prontoId}
              onClick={() => setProntoId(id)}
              className={juntarClasses(
                'flex min-w-0 flex-col items-center justify-between gap-2 overflow-hidden rounded-lg border p-2 text-sm',
                id === prontoId ? 'border-marca-600 bg-marca-50 ring-1 ring-marca-600' : 'border-slate-200',
              )}
            >
              <span className="grid h-51 place-items-center max-sm:scale-75" aria-hidden>
                {/* biome-ignore lint/security/noDangerouslySetInnerHtml: é o mesmo desenho do papel, com tudo escapado. */}
                <span className="block shadow-sm ring-1 ring-slate-200" dangerouslySetInnerHTML={{ __html: html }} />
              </span>
              {desenho}
            </button>
          ))}
        </div>
      </fieldset>
    </Janela>
  )
}
