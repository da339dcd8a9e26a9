/*
 * Holds two windows that act on an existing policy: one activates a draft after a person confirms
 * having checked it, the other copies a policy into a draft company agreement. Both build a result
 * from the whole list of policies and pass it to aplicar, going on only when that succeeds.
 */
import { useState } from 'react'
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { useCollection } from '@/data/leituras/ganchos'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import type { PoliticaBeneficio } from '../../tipos'
import { ativarRascunho, criarAcordoDeEmpresa } from '../politicaBeneficioEdicao'
import { avisosDaPolitica, periodoDa } from '../textos'
import { validarPolitica } from '../validarPolitica'
import { EmpresasDoAcordo, ListaDeAvisos, nomesDasEmpresas } from './pecas'
import type { TelaDasConvencoes } from './useConvencoesDoBeneficio'

/**
 * The shape shared by the windows opened on a policy, the editor included. The window never closes
 * itself: aoFechar leaves that to the parent.
 */
export interface PropsDaJanela {
  tela: TelaDasConvencoes
  politica: PoliticaBeneficio
  aoFechar: () => void
}

export function ConferirEAtivar({ tela, politica, aoFechar }: PropsDaJanela) {
  const { politicas, gravando, aplicar, quem } = tela
  const { id, nome, categoria, municipios, uf, instrumento, observacoes } = politica
  // Starts unticked each time the window mounts, so an earlier confirmation does not carry over.
  const [conferiu, setConferiu] = useState(false)
  // Any entry here blocks activation even with the box ticked. The warnings from avisosDaPolitica,
  // in contrast, are shown but block nothing.
  const problemas = validarPolitica(politica)
  async function ativar() {
    // If the activation is not applied, the window stays open with the tick kept.
    if (await aplicar(ativarRascunho({ politicas, id, quem: quem() }), 'Política ativada.')) aoFechar()
  }
  // alterada is fixed at false because the tick is not an edit that could be lost on closing. In
  // the note, a missing or empty list of cities reads as the whole state.
  return (
    <Janela
      open
      tituloEmUmaLinha
      size="lg"
      title={`Conferir e ativar — ${nome}`}
      alterada={false}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Ativar', gravando, disabled: !conferiu || problemas.length > 0, aoClicar: ativar }}
    >
      <div className="flex flex-col gap-4">
        <NotaDoFormulario>
          Ao ativar, esta política passa a reger o VR, o VA e o VT de quem é da categoria{' '}
          {NOMES_DAS_CATEGORIAS[categoria]?.toLowerCase()} em {municipios?.join(', ') || `todo o estado ${uf}`}
          {instrumento === 'ACT' && ', só nas empresas que assinaram o acordo'}, {periodoDa(politica)}. Fica gravado
          quem conferiu.
        </NotaDoFormulario>
        <ListaDeAvisos tom="grave" titulo="Ainda não dá para ativar:" itens={problemas} />
        <ListaDeAvisos tom="atencao" itens={avisosDaPolitica(politica, politicas)} />
        <ListaDeAvisos tom="neutro" itens={observacoes} />
        <LinhaDeMarcar checked={conferiu} aoMudar={setConferiu}>
          Conferi cada valor, unidade (plantão × dia), jornada mínima, desconto e cláusula no texto registrado da
          convenção.
        </LinhaDeMarcar>
      </div>
    </Janela>
  )
}

export function AcordoDeEmpresa({
  tela,
  politica,
  aoFechar,
  aoCriar,
}: PropsDaJanela & { aoCriar: (id: string) => void }) {
  const { politicas, gravando, aplicar, quem } = tela
  // Read here only to turn the marked ids into names; the list of boxes does its own reading of
  // the collection.
  const empresas = useCollection('empresas').data
  const [empresaIds, setEmpresaIds] = useState<string[]>([])
  async function criar() {
    const nomeDasEmpresas = nomesDasEmpresas(empresaIds, empresas)
    const feito = criarAcordoDeEmpresa({ politicas, id: politica.id, empresaIds, nomeDasEmpresas, quem: quem() })
    // aplicar comes first so that a refused result goes through it too. The test on feito.ok then
    // guarantees a success before idNovo is used, and the parent decides what to do with the new
    // draft.
    if ((await aplicar(feito, 'Rascunho do acordo criado — troque o que ele muda e ative.')) && feito.ok)
      aoCriar(feito.idNovo!)
  }
  // An agreement needs at least one company, so the button stays disabled while none is marked.
  return (
    <Janela
      open
      title="Acordo coletivo de empresa"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Criar rascunho do acordo', gravando, disabled: !empresaIds.length, aoClicar: criar }}
    >
      <div className="flex flex-col gap-3">
        <NotaDoFormulario>
          O acordo coletivo (ACT) é assinado por uma empresa com o sindicato e, onde existe, prevalece sobre a
          convenção. O sistema copia "{politica.nome}" como ponto de partida; você troca o que o acordo muda e ativa.
          Ele só vale para quem é das empresas marcadas.
        </NotaDoFormulario>
        <p className="text-xs text-slate-600">Base legal: CLT, art. 620.</p>
        <EmpresasDoAcordo marcadas={empresaIds} aoMudar={setEmpresaIds} />
      </div>
    </Janela>
  )
}
