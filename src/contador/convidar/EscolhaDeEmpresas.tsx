/*
 * Lets the user tick which companies an accountant may see. The list comes from the Central's
 * shared context, while the ticked ids belong to the parent and change only through its callback.
 * The outer component picks between a read error, an empty notice and the checkboxes; the inner
 * one adds search and bulk marking, and keeps only the search text as its own state.
 */
import { useState } from 'react'
import { normalizarTexto } from '@/data/texto/basico'
import { formatarCnpj } from '@/data/texto/documento'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useCentralDoAmbiente } from '../ativar/centralDoAmbiente'
import { ambiente } from '../ativar/textos'

/**
 * The search box appears above this number: 8 companies show none, 9 show it.
 */
const CABEM_SEM_BUSCA = 8

interface Props {
  erro?: string | false | null
  escolhidas: string[]
  aoMudar: (escolhidas: string[]) => void
}

/**
 * The error is tested before the length, so a failed read is not presented as having no companies
 * registered.
 */
export function EscolhaDeEmpresas({ erro, ...props }: Props) {
  const { empresas, erroEmpresas, tentarEmpresas } = useCentralDoAmbiente()
  return (
    <GrupoForm label={`${ambiente.empresas} — ele não vê as outras`} error={erro} className="text-sm text-slate-600">
      {erroEmpresas ? (
        <ErroComTentar mensagem={erroEmpresas} aoTentar={tentarEmpresas} />
      ) : empresas.length ? (
        <Caixas {...props} />
      ) : (
        <p>
          Nenhuma empresa cadastrada em Administração → Empresas. Cadastre a empresa (com o CNPJ) antes de convidar.
        </p>
      )}
    </GrupoForm>
  )
}

function Caixas({ escolhidas, aoMudar }: Omit<Props, 'erro'>) {
  const { empresas } = useCentralDoAmbiente()
  const [busca, setBusca] = useState('')
  // Each company is tried twice, with the CNPJ as stored and as formatted, so either way of typing
  // it finds the company. The name is part of both attempts, and a missing CNPJ counts as blank.
  const achadas = empresas.filter(({ nome, cnpj = '' }) =>
    [cnpj, formatarCnpj(cnpj)].some(escrito => normalizarTexto(`${nome} ${escrito}`).includes(normalizarTexto(busca))),
  )
  // Marking all and the counter work on the full list, not on the search result: with 12 companies
  // and a search that shows 2, marking all ticks 12. Ticks hidden by a search are kept, since each
  // box adds or removes only its own id.
  return (
    <>
      {empresas.length > CABEM_SEM_BUSCA && (
        <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Procurar empresa ou CNPJ" />
      )}
      <div className="flex items-center gap-1">
        <Botao variante="fantasma" onClick={() => aoMudar(empresas.map(({ id }) => id))}>
          Marcar todas
        </Botao>
        {escolhidas.length > 0 && (
          <Botao variante="fantasma" onClick={() => aoMudar([])}>
            Desmarcar
          </Botao>
        )}
        <span className="ml-auto tabular-nums">
          {escolhidas.length} de {empresas.length}
        </span>
      </div>
      <div className="max-h-56 overflow-y-auto rounded-lg border border-slate-200 px-3">
        {achadas.map(({ id, nome, cnpj }) => (
          <LinhaDeMarcar
            key={id}
            checked={escolhidas.includes(id)}
            detalhe={formatarCnpj(cnpj)}
            aoMudar={marcada => aoMudar(marcada ? [...escolhidas, id] : escolhidas.filter(outra => outra !== id))}
          >
            {nome}
          </LinhaDeMarcar>
        ))}
        {!achadas.length && <MensagemVazia message={`Nenhuma empresa com “${busca}”.`} aoLimpar={() => setBusca('')} />}
      </div>
    </>
  )
}
