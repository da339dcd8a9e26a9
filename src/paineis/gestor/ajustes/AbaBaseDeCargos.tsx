/*
 * Lists the job descriptions handed to the AI as context, and lets the user filter them and open
 * one for editing. The standard texts come from baseDeCargosPadrao, and the records in
 * gestor_conhecimento are laid over them by id, so the list is complete even when the company has
 * written nothing. The filters narrow what is drawn, while the open job is looked up in the full
 * list. Saving happens inside JanelaDoCargo, apart from the page's own save bar.
 */
import { useMemo, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { SETORES } from '../setores'
import { aplicarConhecimento, baseDeCargosPadrao } from './baseDeCargos'
import { NIVEIS } from './configDoGestor'
import { JanelaDoCargo } from './JanelaDoCargo'

export function AbaBaseDeCargos() {
  const { uid } = useAuth()
  const notify = useToast()
  const { data: daEmpresa } = useCollection('gestor_conhecimento')
  // An empty string means "no filter" for all three values, which is why the filter below tests
  // !setor and !nivel first.
  const [{ setor, nivel, cargo }, filtrar] = useFiltrosDaTela({ setor: '', nivel: '', cargo: '' })
  // Only the id is kept, not the job itself, so the window is given the job as rebuilt from the
  // latest data. The empty string closes it: ids have the form "setor.nivel" and so never match
  // it.
  const [abertoId, abrir] = useState('')
  const cargos = useMemo(() => {
    const textos = mapaPorId(daEmpresa)
    // The standard list drives the result: a stored text whose id matches no standard job is
    // ignored, and a job without a stored text gets undefined, which aplicarConhecimento answers
    // by returning the standard unchanged.
    return baseDeCargosPadrao().map(padrao => aplicarConhecimento(padrao, textos.get(padrao.id)))
  }, [daEmpresa])
  // Sector and level are exact matches applied before the text search. With setor 'dp' and nivel
  // '', each level of 'dp' goes on to the search, which also looks at the mission and the
  // questions through extraDe.
  const mostrados = buscarEOrdenar(
    cargos.filter(um => (!setor || um.setor === setor) && (!nivel || um.nivel === nivel)),
    cargo,
    ({ titulo }) => titulo,
    { extraDe: ({ missao, acompanha }) => [missao, ...acompanha].join(' '), manterOrdemSemBusca: true },
  )
  // Searched in cargos rather than mostrados, so an open window does not vanish when its job stops
  // matching the filters, for example after its text is edited.
  const aberto = cargos.find(({ id }) => id === abertoId)
  return (
    <>
      <NotaDoFormulario>
        O que faz cada cargo de cada setor — é o CONTEXTO que a IA usa para escrever o relatório no nível certo. Nunca
        vira regra de cálculo. A base é da Tarvo; o que a empresa editar vale por cima (e "voltar ao padrão" desfaz).
      </NotaDoFormulario>
      <div data-sem-aviso className="grid gap-3 sm:grid-cols-[12rem_12rem_minmax(0,24rem)]">
        <CampoForm label="Setor">
          <Selecao
            aria-label="Filtrar setor da base"
            vazio="Todos"
            opcoes={SETORES}
            value={setor}
            aoEscolher={novo => filtrar({ setor: novo })}
          />
        </CampoForm>
        <CampoForm label="Nível">
          <Selecao
            aria-label="Filtrar nível"
            vazio="Todos"
            opcoes={NIVEIS}
            value={nivel}
            aoEscolher={novo => filtrar({ nivel: novo })}
          />
        </CampoForm>
        <CampoForm label="Buscar">
          <CampoTexto
            aria-label="Buscar na base de cargos"
            placeholder="Cargo ou atividade…"
            value={cargo}
            aoMudar={texto => filtrar({ cargo: texto })}
          />
        </CampoForm>
      </div>
      <div className="grid gap-4 lg:grid-cols-2">
        {mostrados.map(um => (
          <SecaoDaPagina key={um.id} className="flex flex-col items-start gap-2">
            <div className="flex flex-wrap items-center gap-2">
              <h3 className="font-semibold text-slate-900">{um.titulo}</h3>
              {um.editado && <Selo tom="info">Editado pela empresa</Selo>}
            </div>
            <p className="text-sm text-slate-700">{um.missao}</p>
            <p className="text-sm text-slate-600">Diária: {um.rotina.diaria}</p>
            <Botao variante="secundario" className="mt-auto" onClick={() => abrir(um.id)}>
              Ver e editar
            </Botao>
          </SecaoDaPagina>
        ))}
      </div>
      {!mostrados.length && <MensagemVazia message="Nenhum cargo com estes filtros." />}
      {aberto && (
        <JanelaDoCargo key={aberto.id} cargo={aberto} uid={uid ?? ''} aoFechar={() => abrir('')} notify={notify} />
      )}
    </>
  )
}
