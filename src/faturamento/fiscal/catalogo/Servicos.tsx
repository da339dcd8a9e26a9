/*
 * Shows the services as an accordion: a summary line and confirmation box for each, and the
 * editable fields for the open one. Edits from CamposDoServico go through mudarServico, which
 * rebuilds the services list and passes it to edicao.mudar. Adding a service appends it to the
 * same list and opens it at once. Only the id of the open service is kept here.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoAdicionar } from '@/data/ui/formulario/linhas'
import { formatarCodigoNacional } from '../codigos'
import type { ServicoFiscal } from '../tipos'
import { CamposDoServico } from './CamposDoServico'
import { CaixaDeConfirmacao, type ComEdicao } from './campos'

/**
 * Falsy parts are dropped before joining, but a missing national code is replaced by a warning
 * instead. An NBS of exactly nine digits gets dots, so '123456789' becomes '1.2345.67.89'; any
 * other text stays as it is.
 */
const resumoDo = ({ itemLc116, cTribNac, nbs, ativo }: ServicoFiscal) =>
  [
    itemLc116 && `Item ${itemLc116}`,
    cTribNac ? `código nacional ${formatarCodigoNacional(cTribNac)}` : 'Sem código nacional: a nota não sai',
    nbs && `NBS ${nbs.replace(/^(\d)(\d{4})(\d\d)(\d\d)$/, '$1.$2.$3.$4')}`,
    ativo === false && 'fora de uso',
  ]
    .filter(Boolean)
    .join(' · ')

/** Um serviço não se exclui, sai de uso: contratos e notas o citam pelo id. */
export function Servicos({ edicao }: ComEdicao) {
  const { config, podeEditar } = edicao
  // Holds a single id, so at most one service is open; the empty string means all are closed.
  const [aberto, setAberto] = useState('')

  function mudarServico(servico: ServicoFiscal, campos: Partial<ServicoFiscal>) {
    const novo = { ...servico, ...campos }
    // Once the merged service has a national code of six characters it stops being a suggestion,
    // whichever field was edited. The check runs on novo, so it sees the code that was just typed.
    if (novo.sugestao && novo.cTribNac?.length === 6) novo.sugestao = false
    // The service is found by identity, so the caller must pass the object from config.servicos,
    // not a copy.
    edicao.mudar({ servicos: config.servicos.map(um => (um === servico ? novo : um)) })
  }

  function acrescentar() {
    const id = novoId()
    // Starts without item or national code, so its summary shows the warning until a code is
    // filled in.
    const novo: ServicoFiscal = { id, nome: 'Novo serviço', incidencia: 'execucao' }
    edicao.mudar({ servicos: [...config.servicos, novo] })
    // Uses the id created above, so the new service's fields open as soon as it appears in the
    // list.
    setAberto(id)
  }

  return (
    <>
      <ul className="divide-y divide-slate-200 border-t border-slate-200">
        {config.servicos.map(servico => {
          // The fields are mounted only while open, so closing a service discards any local state
          // in them. The confirmation box sits outside the fieldset: it follows its own
          // administrator rule, not podeEditar.
          const estaAberto = aberto === servico.id
          return (
            <li key={servico.id}>
              <div className="flex flex-wrap items-center gap-x-4 max-sm:*:last:pl-6">
                <button
                  type="button"
                  aria-expanded={estaAberto}
                  onClick={() => setAberto(estaAberto ? '' : servico.id)}
                  className="flex min-w-0 flex-1 basis-64 items-start gap-2 py-2 text-left"
                >
                  <ChevronRight
                    aria-hidden
                    size={16}
                    className={juntarClasses('mt-0.5 shrink-0 text-slate-500', estaAberto && 'rotate-90')}
                  />
                  <span className="min-w-0 break-words">
                    <span className="block text-sm font-medium text-slate-900">{servico.nome || 'Sem nome'}</span>
                    <span className="block text-xs text-slate-600 tabular-nums">{resumoDo(servico)}</span>
                  </span>
                </button>
                <CaixaDeConfirmacao
                  edicao={edicao}
                  chave={`servico:${servico.id}`}
                  nome={servico.nome}
                  aConfirmar={servico.aConfirmar}
                />
              </div>
              {estaAberto && (
                <fieldset disabled={!podeEditar} className="min-w-0 pt-1 pb-3 sm:pl-6">
                  <CamposDoServico config={config} servico={servico} mudar={campos => mudarServico(servico, campos)} />
                </fieldset>
              )}
            </li>
          )
        })}
      </ul>
      {podeEditar && <BotaoAdicionar onClick={acrescentar}>Acrescentar serviço</BotaoAdicionar>}
    </>
  )
}
