/*
 * Shows the form that publishes a legal value and sends it to the Base. One form state feeds
 * everything: on each render the value in force, the parsed value, the request and the warnings
 * are worked out again from it. Fields write back through mudar, and choosing another piece of
 * information also clears the dimensions and values typed for the previous one. Publishing checks
 * the errors first, then sends the request, tells the parent, and closes the window if it
 * succeeded.
 */
import { useState } from 'react'
import { alertasDaLeitura, rotulosDosEstagios } from '@/contador/valores/agente'
import { CampoDoValor } from '@/contador/valores/CampoDoValor'
import { rotuloDoValor } from '@/contador/valores/textosDoValor'
import { type BaseParaCalculo, ROTULOS_DAS_DIMENSOES } from '@/data/base/linhas'
import { valorDaBaseEmTexto } from '@/data/base/valores'
import { diasEntre } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comInicialMaiuscula, compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { publicarNaBaseGlobal } from '../chamadas'
import { type FormularioDePublicacao, pedidoDoFormulario, valorDoFormulario } from '../formularioDePublicacao'
import type { PropostaDaLeitura } from '../leitura'
import { errosDoPedido } from '../pedidoDePublicacao'
import { longeDosDeAntes, saltoDaTabela } from '../tabelaDigitada'
import { dimensoesEmTexto, rotuloDaChave } from '../textosDaBase'
import { linhaSubstituida, valorACopiar } from '../valorACopiar'
import { CampoDeConfirmacao } from './CampoDeConfirmacao'
import { EditorDaTabela } from './EditorDaTabela'
import { EscolhaDeClientes } from './EscolhaDeClientes'
import type { BaseFiscalLida } from './useBaseFiscal'

interface Props {
  /**
   * Read on the first render to fill the form; a later change to this prop does not reset what was
   * typed. With dimsFixas set, the information and its dimensions are shown but cannot be changed.
   */
  inicial: FormularioDePublicacao
  /**
   * Feeds just the notice at the top, with the excerpt read and its alerts. Values to publish come
   * through inicial, and null hides the notice.
   */
  proposta: PropostaDaLeitura | null
  base: BaseParaCalculo
  lida: BaseFiscalLida
  /**
   * Runs after each attempt that reaches gravar, whether it was accepted or refused, but not when
   * the form's own errors stop it.
   */
  aoPublicar: () => void
  aoFechar: () => void
}

export function JanelaDePublicacao({ inicial, proposta, base, lida, aoPublicar, aoFechar }: Props) {
  const [form, setForm] = useState(inicial)
  // Merges onto the latest state and not the one of this render, so two changes made in a row both
  // survive. Fields left out of campos keep their values.
  const mudar = (campos: Partial<FormularioDePublicacao>) => setForm(atual => ({ ...atual, ...campos }))
  // Holds the message of a refused publication, shown in the footer while it is not empty.
  const [recusa, setRecusa] = useState('')
  const { gravar, gravando } = useGravacao({ mostrarErro: setRecusa })

  // One day for the whole render, so the choice of the current row, the request, its errors and
  // the warnings agree on what today is.
  const dia = hoje()
  // The key may match no definition, as before anything is chosen. The own-property test keeps
  // names inherited from Object.prototype, such as toString, from passing for a definition.
  const definicao = Object.hasOwn(base.definicoes, form.chave) ? base.definicoes[form.chave] : undefined
  const unidade = definicao?.unidade ?? ''
  // The existing row the new value is measured against: it supplies the table to copy, the "Até
  // aqui" text and the basis for the comparisons below. It depends on the start date, so changing
  // that date can change the table being edited. Null dims, as left by choosing another piece of
  // information, count as no dimensions.
  const atual = valorACopiar(base, form.chave, form.dims ?? {}, form.inicio, dia)
  // Set when the new value would take the place of a row that begins on the same day; it goes into
  // the request and also triggers a warning.
  const noLugarDe = linhaSubstituida(atual, form.inicio)
  // Gives either a valor or an erro, hence the 'in' tests that follow. The current value goes
  // along because a table form keeps edited cells and a row count, not a full table.
  const lido = valorDoFormulario(form, unidade, atual?.valor)
  // Built even while the text cannot be read, with null as the value, so that the other fields can
  // still be checked.
  const pedido = pedidoDoFormulario(form, 'valor' in lido ? lido.valor : null, noLugarDe, dia)
  // Points for the user to look at, which do not block publishing. A date that diasEntre cannot
  // measure counts as 0 days and gives no warning; 366 days ahead gives none either, 367 does. The
  // jump and distance checks need a definition and a readable value. Conditions that do not apply
  // leave false or null in the list, and the filter keeps just the phrases.
  const aConferir = [
    (diasEntre(dia, form.inicio) ?? 0) > 366 && 'Só começa daqui a mais de um ano: confira o ano.',
    noLugarDe && `Toma o lugar do valor que já começava em ${diaBr(form.inicio)}.`,
    ...(definicao && 'valor' in lido
      ? [saltoDaTabela(lido.valor), ...longeDosDeAntes(lido.valor, atual?.valor, definicao.unidade)]
      : []),
  ].filter(frase => typeof frase === 'string')
  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    const doPedido = errosDoPedido(pedido, definicao, atual?.valor, dia)
    // The parsing error takes precedence over the request's own, since the request carries null in
    // that case and could not say what is wrong with the typed text. It applies once a definition
    // is known, because before that there is no value field on screen.
    return { ...doPedido, valor: definicao && 'erro' in lido ? lido.erro : doPedido.valor }
  })

  async function publicar() {
    // A truthy result means the form has errors, so nothing is sent and the window stays as it is.
    if (cobrarErros()) return
    // Failures reach the footer through setRecusa, given to useGravacao above; feito tells the two
    // outcomes apart further down.
    const feito = await gravar(async () => {
      const { avisos } = await publicarNaBaseGlobal({ pedido })
      const frase = `Publicado na Base: ${rotuloDaChave(form.chave, base.definicoes)}. As atualizações estão sendo levadas aos clientes com a Central — acompanhe na lista de publicações.`
      // The notices returned by the call follow the main sentence in a single message: with two of
      // them, three pieces joined by spaces.
      return [frase, ...avisos].join(' ')
    }, 'publicar na Base')
    // Também depois de uma recusa: um colega pode ter publicado entretanto.
    aoPublicar()
    // After a refusal the window stays open with the form intact, so the user can correct it and
    // try again.
    if (feito) aoFechar()
  }

  // Sorted by label for the selection list. Object.entries creates a new array, so sorting in
  // place leaves base.definicoes untouched.
  const chaves = Object.entries(base.definicoes).sort(([, a], [, b]) => compararTexto(a.rotulo, b.rotulo))
  return (
    <Janela
      open
      size="xl"
      title="Publicar um valor da lei"
      subtitulo="Vale nas contas de quem o recebe a partir do dia em que começa."
      aoFechar={aoFechar}
      footer={
        recusa && (
          <Aviso gravidade="impede" papel="alert" className="w-full">
            {recusa}
          </Aviso>
        )
      }
      principal={{ rotulo: 'Publicar', fazendo: 'Publicando…', gravando, aoClicar: publicar }}
    >
      {proposta && (
        <Aviso gravidade="info" className="mb-4">
          <p>Lido na página: “{proposta.trecho}”</p>
          {proposta.alertas.map(alerta => (
            <p key={alerta}>Atenção: {alertasDaLeitura[alerta]}.</p>
          ))}
        </Aviso>
      )}
      <GradeDoFormulario>
        <CampoForm label="Informação" required error={erros.chave} className="col-span-full">
          {form.dimsFixas ? (
            <CampoTexto readOnly value={rotuloDaChave(form.chave, base.definicoes)} />
          ) : (
            <Selecao
              vazio="Escolha"
              value={form.chave}
              opcoes={chaves.map(([id, { rotulo }]) => ({ id, nome: rotulo }))}
              aoEscolher={chave => mudar({ chave, dims: null, valorTexto: '', textosDaTabela: {}, faixas: null })}
            />
          )}
        </CampoForm>
        {form.dimsFixas && Object.keys(form.dims ?? {}).length > 0 && <p>{dimensoesEmTexto(form.dims ?? {})}</p>}
        {!form.dimsFixas &&
          definicao?.dimensoes?.map(nome => (
            <CampoForm key={nome} label={comInicialMaiuscula(ROTULOS_DAS_DIMENSOES[nome])} error={erros.dimensoes}>
              <CampoTexto
                value={String(form.dims?.[nome] ?? '')}
                aoMudar={texto => mudar({ dims: { ...form.dims, [nome]: texto.trim() } })}
              />
            </CampoForm>
          ))}
        <CampoForm label="Começa a valer em" required error={erros.inicio}>
          <CampoData value={form.inicio} aoMudar={inicio => mudar({ inicio })} />
        </CampoForm>
        <CampoForm label="Até (se a norma diz)" error={erros.fim}>
          <CampoData value={form.fim} aoMudar={fim => mudar({ fim })} />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={form.efeitoImediato}
        aoMudar={efeitoImediato => mudar({ efeitoImediato })}
        detalhe="Só para o que começa no passado: as contas ainda abertas mudam já; meses fechados e notas emitidas, não."
      >
        Efeito imediato
      </LinhaDeMarcar>
      {definicao && (
        <BlocoDaJanela
          titulo="O valor novo"
          apoio={
            atual && unidade !== 'tabela'
              ? `Até aqui: ${valorDaBaseEmTexto(atual.valor, unidade)}, desde ${diaBr(atual.vigencia.inicio)}.`
              : definicao.explicacao_simples
          }
        >
          {unidade === 'tabela' ? (
            <EditorDaTabela base={atual} hoje={dia} textos={form.textosDaTabela} faixas={form.faixas} mudar={mudar} />
          ) : (
            <CampoForm label={rotuloDoValor(unidade)} required error={erros.valor} className="max-w-60">
              <CampoDoValor unidade={unidade} texto={form.valorTexto} mudar={valorTexto => mudar({ valorTexto })} />
            </CampoForm>
          )}
          {unidade === 'tabela' && erros.valor && (
            <Aviso gravidade="impede" className="mt-3">
              {erros.valor}
            </Aviso>
          )}
        </BlocoDaJanela>
      )}
      <BlocoDaJanela titulo="Por qual norma">
        <GradeDoFormulario>
          <CampoForm label="Norma" required error={erros.norma}>
            <CampoTexto
              value={form.norma}
              placeholder="Ex.: Portaria Interministerial MPS/MF 13/2026"
              aoMudar={norma => mudar({ norma })}
            />
          </CampoForm>
          <CampoForm label="Artigo ou anexo">
            <CampoTexto value={form.dispositivo} aoMudar={dispositivo => mudar({ dispositivo })} />
          </CampoForm>
          <CampoForm label="Endereço onde se lê" error={erros.fontes}>
            <CampoTexto type="url" value={form.url1} placeholder="https://" aoMudar={url1 => mudar({ url1 })} />
          </CampoForm>
          <CampoForm label="Consultado em">
            <CampoData value={form.consultado1} aoMudar={consultado1 => mudar({ consultado1 })} />
          </CampoForm>
          <CampoForm label="Outro endereço que confirma">
            <CampoTexto type="url" value={form.url2} placeholder="https://" aoMudar={url2 => mudar({ url2 })} />
          </CampoForm>
        </GradeDoFormulario>
      </BlocoDaJanela>
      <BlocoDaJanela titulo="Quem recebe">
        <div className="flex flex-col gap-3">
          <CampoForm label="Liberar para" className="max-w-80">
            <Selecao
              ordenar={false}
              value={form.degrau}
              opcoes={rotulosDosEstagios}
              aoEscolher={degrau => mudar({ degrau })}
            />
          </CampoForm>
          {form.degrau !== 'todos' && (
            <EscolhaDeClientes
              clientes={lida.clientes}
              escolhidos={form.ambientes}
              mudar={ambientes => mudar({ ambientes })}
              erro={lida.erros.clientes}
              erroDoCampo={erros.ambientes}
            />
          )}
          {aConferir.length > 0 && (
            <Aviso>
              {aConferir.map(frase => (
                <p key={frase}>{frase}</p>
              ))}
            </Aviso>
          )}
          <CampoDeConfirmacao
            gesto="publicar"
            valor={form.confirmacao}
            mudar={confirmacao => mudar({ confirmacao })}
            erro={erros.confirmacao}
          />
        </div>
      </BlocoDaJanela>
    </Janela>
  )
}
