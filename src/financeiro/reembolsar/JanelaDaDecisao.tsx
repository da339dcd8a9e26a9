/*
 * Lets someone in finance approve or refuse one field expense, with its photos and possible
 * duplicates in view. The form starts from what the expense already knows, and its current values
 * also feed the duplicate warnings, which are rebuilt as the fields change. Both decisions go to
 * the same server function: approval sends the form, refusal sends a reason collected in a second
 * window. An impediment found here only locks the buttons and explains why; the server checks the
 * same rules again.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { usePolitica } from '../aprovar/useAprovacao'
import { lancaDespesas } from '../direitos'
import { AvisosDeDuplicidade } from '../pagar/lancar/AvisosDeDuplicidade'
import { SeletorDeCategoria, SeletorDeCentro } from '../plano/seletores'
import { AvisoDeRepetido } from './AvisoDeRepetido'
import {
  despesaDaDespesaCampo,
  empresaDeQuemGastou,
  impedimentoDaDecisao,
  recusaSemMotivo,
  tipoDaDespesaCampo,
} from './despesaCampo'
import { FotosDoComprovanteDoCampo } from './FotosDoComprovanteDoCampo'
import type { DespesaDeCampo } from './tipos'

/**
 * The import sits in a type position, so it is erased when compiled: the client gets the argument
 * and result types without loading the server module.
 */
const decidirDespesaDeCampo =
  noServidor<typeof import('./servidor/decidirDespesaDeCampo.funcao')>('decidirDespesaDeCampo')

/**
 * `||` rather than `??`: an error with an empty message also falls back to the fixed sentence.
 */
const frase = (erro: unknown) => (erro as Error).message || 'Não consegui gravar a decisão.'

export function JanelaDaDecisao({ gasto, aoFechar }: { gasto: DespesaDeCampo; aoFechar: () => void }) {
  const { gravar, gravando } = useGravacao({ frase })
  const { ator } = useAuth()
  const { empresaDoQueSeLanca } = useEmpresa()
  const { politica } = usePolitica()
  const { data: empresas } = useCollection('empresas')
  // Read only when the window mounts; a later change of `gasto` does not refill the form. For an
  // expense tied to a post the company stays empty, which leaves the choice to the server: it
  // takes the post's company for that day. Without a post, the spender's company comes first and
  // the session's one after it.
  const [form, setForm] = useState({
    categoriaId: gasto.categoriaId,
    centroCustoId: '',
    em: hoje(),
    empresaId: gasto.postoId ? '' : empresaDeQuemGastou(gasto) || empresaDoQueSeLanca,
  })
  const [recusando, setRecusando] = useState(false)
  // Merges into the form of the current render, so fields that change together must go in a single
  // call.
  const mudar = (mudanca: Partial<typeof form>) => setForm({ ...form, ...mudanca })
  // The access right is judged first; only someone who holds it gets the reasons tied to this
  // expense, such as one already decided or one's own spending under the policy.
  const impedimento =
    ator && lancaDespesas(ator)
      ? impedimentoDaDecisao(gasto, ator.uid, politica.quemLancaNaoAprova)
      : 'Seu acesso não permite decidir despesas.'

  // A false entry means the field has no error. Only the date is demanded; category, cost centre
  // and company may go empty, because the server has a fallback for them or accepts their absence.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    em: !ehDiaIso(form.em) && 'Informe o dia do reembolso.',
  }))

  // Does not close the window: the button does that, after `gravar` answers with something truthy.
  async function aprovar() {
    await decidirDespesaDeCampo({ ...form, id: gasto.id, decisao: 'aprovar' })
    return 'Despesa aprovada — o reembolso está no Contas a Pagar.'
  }

  // Closes the whole decision window, not just the one asking for the reason. It comes after the
  // awaited call, so a failed refusal leaves the window open.
  async function recusar(motivo: string) {
    await decidirDespesaDeCampo({ id: gasto.id, decisao: 'recusar', motivo })
    aoFechar()
    return 'Despesa recusada.'
  }

  // Also locks both buttons during a write, so a second click cannot start another decision.
  const parado = !!impedimento || gravando
  return (
    <Janela
      open
      salvando={gravando}
      title={`${tipoDaDespesaCampo(gasto.tipo).rotulo} · ${formatarCentavos(gasto.valorCentavos)}`}
      subtitulo={[gasto.porNome, diaBr(gasto.data), gasto.postoNome].filter(Boolean).join(' · ')}
      aoFechar={aoFechar}
      footer={
        <>
          <Botao variante="secundario" disabled={parado} onClick={() => setRecusando(true)}>
            Recusar
          </Botao>
          <Botao disabled={parado} onClick={async () => !cobrarErros() && (await gravar(aprovar)) && aoFechar()}>
            Aprovar o reembolso
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        {impedimento && <Aviso>{impedimento}</Aviso>}
        <AvisoDeRepetido gasto={gasto} />
        <AvisosDeDuplicidade contas={[despesaDaDespesaCampo(gasto, { ...form, por: ator?.nome ?? '' })]} />
        <p className="text-sm break-words text-slate-700">{gasto.descricao}</p>
        <FotosDoComprovanteDoCampo despesaCampoId={gasto.id} />
        <GradeDoFormulario minimo="12rem">
          <CampoForm label="Categoria">
            <SeletorDeCategoria value={form.categoriaId} aoMudar={categoriaId => mudar({ categoriaId })} />
          </CampoForm>
          <CampoForm label="Reembolsar em" required error={erros.em}>
            <CampoData value={form.em} aoMudar={em => mudar({ em })} />
          </CampoForm>
          {!gasto.postoId && (
            <CampoForm label="Centro de custo">
              <SeletorDeCentro value={form.centroCustoId} aoMudar={centroCustoId => mudar({ centroCustoId })} />
            </CampoForm>
          )}
          <CampoForm label="Empresa que paga">
            <Selecao
              value={form.empresaId}
              aoEscolher={empresaId => mudar({ empresaId })}
              vazio={gasto.postoId ? 'A do contrato do posto' : empresaDeQuemGastou(gasto) ? undefined : 'Sem empresa'}
              opcoes={empresas}
            />
          </CampoForm>
        </GradeDoFormulario>
      </div>
      <JanelaDeMotivo
        aberto={recusando}
        titulo="Recusar a despesa"
        rotulo="Motivo da recusa"
        dica={`${gasto.porNome} lê isto no celular.`}
        botao="Recusar a despesa"
        conferir={recusaSemMotivo}
        fraseDoErro={frase}
        aoFechar={() => setRecusando(false)}
        aoConfirmar={recusar}
      />
    </Janela>
  )
}
