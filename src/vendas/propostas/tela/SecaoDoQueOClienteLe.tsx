/*
 * Edits the words the client will read: opening sentence, supervisor, signer, collective
 * agreement, closing note, and the choice of text and presentation models. Plain fields go
 * directly to mudar, while the three nested records are rebuilt whole by small helpers before
 * being sent. What was already resolved for the proposal arrives in montada and is used for hints,
 * the presentation block and the text panel. The only state held here is whether that panel is
 * open.
 */
import { Sparkles } from 'lucide-react'
import { useState } from 'react'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { idDaApresentacaoDaEmpresa, type ModeloDeApresentacao } from '../../apresentacao/resolverApresentacao'
import { SEM_CONVENCOES_NA_BIBLIOTECA } from '../../comparar/convencaoNoPreco'
import { PainelDosTextos } from '../../modelos/textos/PainelDosTextos'
import type { ModeloDeTextos } from '../camadas'
import { valoresDosCampos } from '../campos'
import { convencaoDaProposta } from '../convencaoDaProposta'
import { ApresentacaoDaProposta } from './ApresentacaoDaProposta'
import type { PropsDaSecao } from './SecaoDoCliente'
import type { PropostaMontada } from './useFontesDaProposta'

interface Props extends PropsDaSecao {
  montada: PropostaMontada
  /**
   * Feeds the picker that fills in the agreement fields. When the list is empty the picker stays,
   * and its hint changes to the message about the library having none.
   */
  convencoes: readonly ConvencaoDaBiblioteca[]
  /**
   * Only entries whose tipo is 'modelo' are offered; with none chosen, the picker shows the
   * company's texts as the option in force.
   */
  modelosDeTexto: readonly ModeloDeTextos[]
  /**
   * The entry with idDaApresentacaoDaEmpresa is taken out of the options, because the picker's
   * empty choice already stands for the company's presentation and it would otherwise appear
   * twice.
   */
  modelosDeApresentacao: readonly ModeloDeApresentacao[]
  pedirRascunho: () => void
}

/**
 * A proposal with its own form.apresentacao disables the presentation picker, so a model cannot be
 * chosen over it there. The hint under that picker shows apresentacao.aviso first, and mentions
 * the proposal's own presentation only when there is no such notice.
 */
export function SecaoDoQueOClienteLe(props: Props) {
  const { form, mudar, montada, convencoes, modelosDeTexto, modelosDeApresentacao, pedirRascunho } = props
  const { supervisor, convencao, assinante } = form
  // Follows the details element, so PainelDosTextos is mounted, and valoresDosCampos is run, only
  // while it is open. Closing it unmounts the panel, and any state the panel holds itself goes
  // with it; the edits live in form, since the panel reports straight to mudar. It is given {} for
  // missing textos and null for missing ocultos.
  const [comTextos, setComTextos] = useState(false)
  const { apresentacao, abaixo, dados, marca } = montada
  // The order of the spreads matters: an empty nome first, then what is stored, then the change.
  // Typing the phone '5555' before any name gives { nome: '', telefone: '5555' }, so the record
  // has a nome from the first keystroke; typing the name later keeps the phone.
  const mudarSupervisor = (mudanca: object) => mudar({ supervisor: { nome: '', ...supervisor, ...mudanca } })
  // Stored keys survive unless the change names them, so editing the union or the base date keeps
  // the agreement's id. The name field sends id: undefined on purpose: the spread copies that key
  // too and drops the link to the library, which is what its hint warns about.
  const mudarConvencao = (mudanca: object) => mudar({ convencao: { nome: '', ...convencao, ...mudanca } })
  // Same merge for the signer: changing the cargo keeps the nome, and a cargo typed first gets an
  // empty nome beside it.
  const mudarAssinante = (mudanca: object) => mudar({ assinante: { nome: '', ...assinante, ...mudanca } })
  return (
    <SecaoDaPagina>
      <SecaoDoFormulario
        id="textos"
        titulo="O que o cliente lê"
        acoes={
          <Botao variante="secundario" icone={<Sparkles aria-hidden size={16} />} onClick={pedirRascunho}>
            Rascunho da IA
          </Botao>
        }
      >
        <GradeDoFormulario>
          <CampoForm
            label="Frase de abertura"
            hint="O slide mais lido: diga o que ouviu deste cliente."
            className={CAMPO_INTEIRO}
          >
            <CaixaDeTexto
              value={form.abertura ?? ''}
              aoMudar={abertura => mudar({ abertura })}
              placeholder="Ex.: Depois da visita de quinta, ajustei a portaria da torre B."
            />
          </CampoForm>
          <CampoForm label="Supervisor" hint="Quem vai atender, com nome.">
            <CampoTexto value={supervisor?.nome ?? ''} aoMudar={nome => mudarSupervisor({ nome })} />
          </CampoForm>
          <CampoForm label="Telefone do supervisor">
            <CampoTexto
              type="tel"
              value={supervisor?.telefone ?? ''}
              aoMudar={telefone => mudarSupervisor({ telefone })}
            />
          </CampoForm>
          <CampoForm label="Quem assina">
            <CampoTexto value={assinante?.nome ?? ''} aoMudar={nome => mudarAssinante({ nome })} />
          </CampoForm>
          <CampoForm label="Cargo de quem assina">
            <CampoTexto value={assinante?.cargo ?? ''} aoMudar={cargo => mudarAssinante({ cargo })} />
          </CampoForm>
          <CampoForm
            label="Trazer de uma convenção"
            hint={
              convencoes.length
                ? 'Preenche os três campos seguintes, e o preço segue os pisos dela.'
                : SEM_CONVENCOES_NA_BIBLIOTECA
            }
          >
            <Selecao
              ordenar
              vazio="Escolha"
              opcoes={convencoes}
              value=""
              aoEscolher={id => {
                // The picker's value is fixed at empty, so it works as a one-time action and does
                // not show which agreement was brought in; the fields after it do. An id with no
                // match changes nothing.
                const escolhida = convencoes.find(uma => uma.id === id)
                // Replaces the whole record instead of merging through mudarConvencao, so nothing
                // typed for an earlier agreement is left mixed with the chosen one.
                if (escolhida) mudar({ convencao: convencaoDaProposta(escolhida) })
              }}
            />
          </CampoForm>
          <CampoForm
            label="Convenção coletiva"
            hint={convencao?.id && 'O preço segue os pisos dela. Com outro nome, volta aos salários da empresa.'}
          >
            <CampoTexto value={convencao?.nome ?? ''} aoMudar={nome => mudarConvencao({ nome, id: undefined })} />
          </CampoForm>
          <CampoForm label="Sindicato">
            <CampoTexto value={convencao?.sindicato ?? ''} aoMudar={sindicato => mudarConvencao({ sindicato })} />
          </CampoForm>
          <CampoForm label="Data-base">
            <CampoTexto
              placeholder="Ex.: 1º de março"
              value={convencao?.dataBase ?? ''}
              aoMudar={dataBase => mudarConvencao({ dataBase })}
            />
          </CampoForm>
          <CampoForm label="Observação" hint="Sai no fim do documento." className={CAMPO_INTEIRO}>
            <CaixaDeTexto value={form.observacao ?? ''} aoMudar={observacao => mudar({ observacao })} />
          </CampoForm>
          <CampoForm label="Modelo de textos">
            <Selecao
              vazio="Os textos da empresa"
              opcoes={modelosDeTexto.filter(({ tipo }) => tipo === 'modelo')}
              value={form.modeloTextoId}
              aoEscolher={modeloTextoId => mudar({ modeloTextoId })}
            />
          </CampoForm>
          <CampoForm
            label="Apresentação"
            hint={apresentacao.aviso ?? (form.apresentacao ? 'Esta proposta tem a sua própria.' : undefined)}
          >
            <Selecao
              vazio="A da empresa"
              disabled={!!form.apresentacao}
              opcoes={modelosDeApresentacao.filter(({ id }) => id !== idDaApresentacaoDaEmpresa)}
              value={form.modeloApresentacaoId}
              aoEscolher={modeloApresentacaoId => mudar({ modeloApresentacaoId })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <ApresentacaoDaProposta montada={montada} propria={!!form.apresentacao} mudar={mudar} />
        <details onToggle={({ currentTarget }) => setComTextos(currentTarget.open)}>
          <summary className="alvo cursor-pointer text-sm font-medium text-marca-700">
            Mudar um texto só nesta proposta
          </summary>
          {comTextos && (
            <div className="mt-3">
              <PainelDosTextos
                camada={{ textos: form.textos ?? {}, ocultos: form.ocultos ?? null }}
                abaixo={abaixo}
                valores={valoresDosCampos(dados, marca)}
                aoMudar={mudar}
              />
            </div>
          )}
        </details>
      </SecaoDoFormulario>
    </SecaoDaPagina>
  )
}
