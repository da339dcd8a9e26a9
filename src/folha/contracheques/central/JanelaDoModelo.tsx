/*
 * Edits a company's payslip model beside a live preview. Every change goes into a local copy of
 * `inicial`, which the preview redraws against the `exemplo` document. Nothing reaches the caller
 * until Salvar, which sends the whole copy through `aoSalvar` and closes the window only when the
 * save succeeds.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import type { DocumentoDePagamento } from '../documento'
import { type EstiloDoModelo, FONTES, type ModeloDaEmpresa } from '../papel/modelosDaEmpresa'
import { COR_NEUTRA } from '../papel/renderizar'
import { PreviaNoModelo } from './PreviaNoModelo'

/**
 * Each pair holds a boolean key of the style and its label, in display order. `as const` keeps the
 * keys as literals, which lets `estilo[chave]` type-check as a boolean in the loop below.
 */
const CHAVES = [
  ['mostrarLogo', 'Mostrar o logo'],
  ['mostrarCpf', 'Mostrar o CPF (mascarado)'],
  ['mostrarFgts', 'Mostrar o FGTS do mês'],
  ['listrado', 'Linhas listradas'],
] as const

interface Props {
  inicial: ModeloDaEmpresa
  exemplo: DocumentoDePagamento
  aoSalvar: (modelo: ModeloDaEmpresa) => Promise<void>
  aoFechar: () => void
}

export function JanelaDoModelo({ inicial, exemplo, aoSalvar, aoFechar }: Props) {
  const { gravar, gravando: salvando } = useGravacao()
  // `inicial` is read only on the first render. A new `inicial` given to a mounted window does not
  // replace what is being edited.
  const [modelo, setModelo] = useState(inicial)
  // `estilo.cor` null means each company's own colour is used. Clearing that checkbox sets the
  // example company's colour or, without one, `COR_NEUTRA`, so the value becomes truthy and the
  // colour input appears.
  const { estilo } = modelo
  // The field keeps the raw text while this trimmed form decides whether Salvar is enabled: a name
  // of three spaces becomes empty and blocks it.
  const nome = modelo.nome.trim()
  // Merges over the `modelo` of the current render, so untouched style fields survive. Two calls
  // in the same handler would both start from that same copy and the later one would win; pass all
  // fields in one call.
  const mudar = (campos: Partial<EstiloDoModelo>) => setModelo({ ...modelo, estilo: { ...estilo, ...campos } })

  // Saves the trimmed name, not the typed one, and resolves to the success text that `gravar`
  // receives.
  const gravarOModelo = () => aoSalvar({ ...modelo, nome }).then(() => 'Modelo gravado.')
  // A falsy result from `gravar` stops before `aoFechar`, so after a failed save the window stays
  // open with the edits intact.
  const salvar = async () => (await gravar(gravarOModelo, 'gravar o modelo')) && aoFechar()

  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title="Modelo da empresa"
      principal={{ rotulo: 'Salvar', gravando: salvando, disabled: !nome, aoClicar: salvar }}
    >
      <div className="grid gap-4 sm:grid-cols-[15rem_1fr]">
        <div className="space-y-3">
          <CampoForm label="Nome do modelo" required>
            <CampoTexto value={modelo.nome} maxLength={60} aoMudar={nome => setModelo({ ...modelo, nome })} />
          </CampoForm>
          <CampoForm label="Letra">
            <Selecao
              value={estilo.fonte}
              ordenar={false}
              aoEscolher={fonte => mudar({ fonte: fonte as EstiloDoModelo['fonte'] })}
              opcoes={FONTES}
            />
          </CampoForm>
          <LinhaDeMarcar
            checked={!estilo.cor}
            aoMudar={sim => mudar({ cor: sim ? null : exemplo.empresa.cor || COR_NEUTRA })}
          >
            Usar a cor de cada empresa
          </LinhaDeMarcar>
          {estilo.cor && (
            <CampoForm label="Cor">
              <input
                type="color"
                className="h-9 w-20"
                value={estilo.cor}
                onChange={e => mudar({ cor: e.target.value })}
              />
            </CampoForm>
          )}
          {CHAVES.map(([chave, rotulo]) => (
            <LinhaDeMarcar key={chave} checked={estilo[chave]} aoMudar={sim => mudar({ [chave]: sim })}>
              {rotulo}
            </LinhaDeMarcar>
          ))}
        </div>
        <PreviaNoModelo modelo={modelo} doc={exemplo} />
      </div>
    </Janela>
  )
}
