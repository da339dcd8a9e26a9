/*
 * Edits one benefit policy in a window and saves the result. The window keeps the policy it was
 * opened on and the user's copy, and merges both with the policy as it now stands on each render;
 * the sections show and change that merged form. When an active policy differs from the form, an
 * extra section asks from which day the new version holds and reads that month's purchases to
 * preview what the change reaches. Saving first lets the merge refuse, then builds the result and
 * closes the window if it was applied.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PoliticaBeneficio } from '../../tipos'
import { camposPlanos, mudancasDaPolitica } from '../campos'
import { salvarEdicaoDaPolitica } from '../politicaBeneficioEdicao'
import { procedenciaDoCampo } from '../procedencia'
import { avisoDosMesesFechados, previaDoRetroativo } from '../retroativo'
import { SeloDoCaminho } from './camposDoEditor'
import type { PropsDaJanela } from './janelas'
import { ListaDeAvisos, SeloDaOrigem } from './pecas'
import { Alimentacao, Ausencias, Identificacao, Observacoes, Transporte } from './secoesDoEditor'

/**
 * The import here is only a type, so the server module's code is not pulled into the client; the
 * call is bound by name.
 */
const comprasDesde = noServidor<typeof import('../servidor/comprasDesde.funcao')>('comprasDesde')

const SECOES = [
  { id: 'dados', titulo: 'Identificação', Conteudo: Identificacao },
  { id: 'alimentacao', titulo: 'Refeição e alimentação', Conteudo: Alimentacao },
  { id: 'transporte', titulo: 'Vale-transporte', Conteudo: Transporte },
  { id: 'ausencias', titulo: 'Ausências de que a convenção trata', Conteudo: Ausencias },
  { id: 'observacoes', titulo: 'Observações', Conteudo: Observacoes },
]
/**
 * Shared by the window's list of sections, the section itself and the scroll in salvar, which
 * looks for the element "secao-versao". Change the id here and all three stay in step.
 */
const VERSAO = { id: 'versao', titulo: 'Versão nova' }

/** O dia da versão nova e o que ela faz com o que já foi comprado. */
function useVersaoNova(atual: PoliticaBeneficio, editada: PoliticaBeneficio, fechadoAte: string | undefined) {
  const [aPartirDe, setAPartirDe] = useState('')
  const [cienteDe, setCienteDe] = useState('')
  // A draft gets an empty list whatever was typed, and that keeps the version section, the reading
  // of purchases and the preview switched off.
  const mudancas = atual.situacao === 'ativa' ? mudancasDaPolitica(atual, editada) : []
  const temDia = mudancas.length > 0 && ehDiaIso(aPartirDe)
  // "2025-03-15" gives "2025-03". The month is the key of the reading, so two days of the same
  // month ask for the same purchases.
  const mes = aPartirDe.slice(0, 7)
  const { atual: lidas } = useLeitura(temDia ? mes : null, () => comprasDesde({ mes }))
  // Until the reading arrives the purchases are an empty list, so the preview may still lack
  // warnings. That is why conferindo holds back the save button.
  const contexto = { compras: lidas?.valor ?? [], hoje: hoje() }
  const previa = temDia ? previaDoRetroativo({ atual, editada, aPartirDe, contexto }) : null
  // A failed reading that left no value also keeps conferindo true: the user sees this message and
  // cannot save on an incomplete preview.
  const falha = temDia && lidas?.erro && mensagemDeErro(lidas.erro, 'ler os pedidos já comprados')
  // A ciência é destes avisos: com outro valor ou outro dia, pede-se de novo.
  const avisos = previa ? [...avisoDosMesesFechados(aPartirDe, fechadoAte), ...previa.avisos] : []
  const avisados = avisos.join()
  return {
    aPartirDe,
    setAPartirDe,
    mudancas,
    contexto,
    avisos,
    falha,
    conferindo: temDia && !lidas?.valor,
    ciente: cienteDe === avisados,
    // Ticking stores the joined text of the warnings on screen, not a plain yes. When a new day or
    // value changes that text, the comparison in ciente fails and the box unticks by itself.
    darCiencia: (deu: boolean) => setCienteDe(deu ? avisados : ''),
  }
}

const VersaoNova = ({ versao }: { versao: ReturnType<typeof useVersaoNova> }) => (
  <SecaoDoFormulario {...VERSAO} descricao="A versão de antes continua valendo até a véspera.">
    <ListaDeAvisos tom="neutro" itens={versao.mudancas} />
    <CampoForm
      label="A mudança vale a partir de"
      hint="O vale de cada mês segue a versão do dia 1º: a que começa depois dele só age no mês seguinte."
    >
      <CampoData className="max-w-56" value={versao.aPartirDe} aoMudar={versao.setAPartirDe} />
    </CampoForm>
    {versao.falha && <NotaDoFormulario tom="erro">{versao.falha}</NotaDoFormulario>}
    <ListaDeAvisos tom="atencao" titulo="A mudança alcança o que já passou:" itens={versao.avisos} />
    {versao.avisos.length > 0 && (
      <LinhaDeMarcar checked={versao.ciente} aoMudar={versao.darCiencia}>
        Estou ciente
      </LinhaDeMarcar>
    )}
  </SecaoDoFormulario>
)

export function EditorDaPolitica({ tela, politica, aoFechar }: PropsDaJanela) {
  const { politicas, config, gravando, aplicar, quem } = tela
  const notify = useToast()
  // sobre is the policy as it was on opening and stays fixed while the window lives. It is the
  // base that tells the user's changes from those that reached politica meanwhile.
  const [edicao, setEdicao] = useState({ sobre: politica, minha: politica })
  const form = juntarEdicoes(edicao.sobre, edicao.minha, politica)
  // Takes a whole policy, not a patch: it replaces minha entirely, so each section must spread the
  // form it was given.
  const mudar = (minha: PoliticaBeneficio) => setEdicao({ ...edicao, minha })
  const versao = useVersaoNova(politica, form, config.fechadoAte)
  // A version that already has a successor is read-only even for someone who may edit.
  const editavel = tela.podeEditar && !edicao.minha.substituidaPor
  const rascunho = politica.situacao !== 'ativa'
  const abreVersao = versao.mudancas.length > 0
  const guardados = camposPlanos(politica)
  const digitados = camposPlanos(form)
  // The seal tells where the stored value came from, so it shows only while the form still holds
  // that value. If 6 is stored and 5 is typed it goes; typing 6 again brings it back. The "in"
  // test keeps a path absent from both sides from passing as equal.
  const selo = (caminho: string) =>
    caminho in guardados &&
    guardados[caminho] === digitados[caminho] && <SeloDaOrigem procedencia={procedenciaDoCampo(politica, caminho)} />

  async function salvar() {
    try {
      // Called just for its refusal: the merged value is dropped because form already holds it. It
      // must come before the result is built, so a conflict ends in a notice with nothing applied.
      juntarOuRecusar(edicao.sobre, edicao.minha, politica)
    } catch (erro) {
      return notify(mensagemDeErro(erro, 'gravar a política'), 'error')
    }
    const { aPartirDe, contexto, ciente: cienteDoRetroativo } = versao
    // Brings the day and the warnings into view before saving, so they are on screen if the save
    // is turned down.
    if (abreVersao) document.getElementById(`secao-${VERSAO.id}`)?.scrollIntoView()
    const feito = salvarEdicaoDaPolitica({
      politicas,
      aPartirDe,
      contexto,
      cienteDoRetroativo,
      id: politica.id,
      editada: form,
      quem: quem(),
    })
    const frase = abreVersao
      ? `Versão nova gravada a partir de ${diaBr(aPartirDe)} — a anterior continua valendo até a véspera.`
      : 'Gravado.'
    // The window closes only after aplicar confirms; otherwise it stays open with what was typed.
    if (await aplicar(feito, frase)) aoFechar()
  }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      titulo={politica.nome}
      tipo={rascunho ? 'Rascunho: ainda não vale para ninguém' : 'Mudar um valor abre uma versão nova'}
      secoes={abreVersao ? [...SECOES, { ...VERSAO, alerta: true }] : SECOES}
      rodape={!editavel && <BotaoCancelar>Fechar</BotaoCancelar>}
      principal={
        editavel && {
          rotulo: abreVersao ? 'Gravar versão nova' : 'Gravar',
          gravando,
          disabled: versao.conferindo,
          aoClicar: salvar,
        }
      }
    >
      {rascunho && <ListaDeAvisos tom="atencao" itens={politica.observacoes} />}
      <SeloDoCaminho value={selo}>
        {SECOES.map(({ id, titulo, Conteudo }) => (
          <SecaoDoFormulario key={id} id={id} titulo={titulo}>
            <fieldset disabled={!editavel} className="flex min-w-0 flex-col gap-4">
              <Conteudo form={form} mudar={mudar} />
            </fieldset>
          </SecaoDoFormulario>
        ))}
      </SeloDoCaminho>
      {abreVersao && <VersaoNova versao={versao} />}
    </FormularioEmJanela>
  )
}
