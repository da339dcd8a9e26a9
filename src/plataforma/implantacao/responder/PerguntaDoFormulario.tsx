/*
 * Shows one question of the form with its saving state, warnings, fields and the option of not
 * knowing yet. The draft lives in formulario: every change goes to escrever, and leaving a field
 * goes to sairDoCampo, both with the question's id. What comes back arrives through edicao and is
 * drawn again. The fields take one of three shapes according to rascunho.forma: a list of items, a
 * single set of values, or one set for each company.
 */
import { memo } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { type ErroDaResposta, respostaVazia } from '../respostas'
import type { PerguntaDaImplantacao, RascunhoDaResposta, Valores } from '../tipos'
import { camposQueFaltam } from '../valoresDosCampos'
import type { OQueSeEscolhe } from './CampoDaImplantacao'
import { MAIOR_NOTA } from './contrato'
import type { EstadoDaPergunta, FormularioAberto, PerguntaEmEdicao } from './FormularioAberto'
import { ItensDaLista } from './ItensDaLista'
import { ValoresDaPergunta } from './ValoresDaPergunta'

/**
 * Null means no badge. The pending and error states bring their own message, while the others have
 * a fixed text. A state without a case here, such as digitando, shows nothing, so the badge does
 * not flicker at each key.
 */
function oQueHouve(estado: EstadoDaPergunta | null): { texto: string; tom: Tom } | null {
  switch (estado?.tipo) {
    case 'salvando':
      return { texto: 'Salvando…', tom: 'aCaminho' }
    case 'invalido':
      return { texto: 'Confira o que está marcado', tom: 'grave' }
    case 'pendente':
      return { texto: estado.mensagem, tom: 'atencao' }
    case 'erro':
      return { texto: estado.mensagem, tom: 'grave' }
    case 'salvo':
      // Without a time there is nothing to say. When por is missing, filter drops it and the text
      // ends at the hour, with no loose “por”.
      return estado.em
        ? {
            texto: ['Salvo às', horaDoInstante(estado.em), estado.por && `por ${estado.por}`].filter(Boolean).join(' '),
            tom: 'ok',
          }
        : null
    default:
      return null
  }
}

/** Numa lista, cada item já diz o que lhe falta. */
function camposPorPreencher(
  { campos }: PerguntaDaImplantacao,
  rascunho: RascunhoDaResposta,
  { empresas }: OQueSeEscolhe,
): ErroDaResposta[] {
  // Builds errors in the same form as the real ones, so the fields show them with no special case.
  // item stays undefined for a single answer and is the company id for an answer per company.
  const faltam = (valores: Valores, item?: string) =>
    camposQueFaltam(campos, valores).map(({ id: campo }) => ({ item, campo, mensagem: 'Falta preencher.' }))
  if (rascunho.forma === 'lista') return []
  // A company with no entry yet is measured against an empty set of values, so its required fields
  // are reported too. With two companies and only the first filled in, the errors carry just the
  // id of the second.
  return rascunho.forma === 'unica'
    ? faltam(rascunho.valores)
    : empresas.flatMap(({ id }) => faltam(rascunho.porEmpresa[id] ?? {}, id))
}

/**
 * Keeps the errors that name no field, whether or not they name an item. They have no input to
 * stand beside, so they go above the fields.
 */
const semItem = (erros: readonly ErroDaResposta[]) => erros.filter(({ campo }) => !campo)

interface PropsDosCampos {
  pergunta: PerguntaDaImplantacao
  rascunho: RascunhoDaResposta
  erros: readonly ErroDaResposta[]
  escolhas: OQueSeEscolhe
  aoMudar: (rascunho: RascunhoDaResposta) => void
  aoSair: () => void
}

/**
 * Each branch sends back a whole draft with the same forma it received, so editing never changes
 * the shape of an answer.
 */
function CamposDaPergunta({ pergunta, rascunho, erros, escolhas, aoMudar, aoSair }: PropsDosCampos) {
  const { campos } = pergunta
  if (rascunho.forma === 'lista')
    return (
      <ItensDaLista
        pergunta={pergunta}
        itens={rascunho.itens}
        erros={erros}
        escolhas={escolhas}
        aoMudar={itens => aoMudar({ forma: 'lista', itens })}
        aoSair={aoSair}
      />
    )
  if (rascunho.forma === 'unica')
    return (
      <ValoresDaPergunta
        campos={campos}
        valores={rascunho.valores}
        erros={erros}
        escolhas={escolhas}
        aoMudar={valores => aoMudar({ forma: 'unica', valores })}
        aoSair={aoSair}
      />
    )
  const { porEmpresa } = rascunho
  // The companies come from another question; until it has an answer there is nothing to draw a
  // section for.
  if (!escolhas.empresas.length)
    return <NotaDoFormulario tom="atencao">Responda primeiro as empresas do grupo.</NotaDoFormulario>
  // The sections follow the current companies, not the keys of porEmpresa. Errors are split by
  // company id, otherwise a mistake in one would light up the same field in all of them. An edit
  // copies porEmpresa and replaces only its own entry, keeping the others.
  return escolhas.empresas.map(({ id, nome }) => (
    <SubsecaoDoFormulario key={id} titulo={nome || 'Empresa sem nome'}>
      <ValoresDaPergunta
        campos={campos}
        valores={porEmpresa[id] ?? {}}
        erros={erros.filter(({ item }) => item === id)}
        escolhas={escolhas}
        aoMudar={valores => aoMudar({ forma: 'porEmpresa', porEmpresa: { ...porEmpresa, [id]: valores } })}
        aoSair={aoSair}
      />
    </SubsecaoDoFormulario>
  ))
}

interface Props {
  formulario: FormularioAberto
  pergunta: PerguntaDaImplantacao
  edicao: PerguntaEmEdicao
  escolhas: OQueSeEscolhe
  /** O cliente a deu por terminada sem ela. */
  falta: boolean
}

/**
 * Names the section in the page, and with a suffix its title, which labels the section for
 * assistive technology. The section has tabIndex -1 so that code can focus it without adding a
 * stop to the Tab key, and a scroll margin so that the sticky header does not cover it.
 */
export const idDaPergunta = (perguntaId: string): string => `pergunta-${perguntaId}`

/**
 * memo compares props by identity, so typing in one question need not redraw the others. For that
 * to work, a change in this question must arrive as a new edicao object; altering the old one in
 * place would leave the screen as it was.
 */
export const PerguntaDoFormulario = memo(({ formulario, pergunta, edicao, escolhas, falta }: Props) => {
  const { id, titulo } = pergunta
  // conflito carries the person's own version in meu, besides the text to show. The button that
  // restores it appears only if there is something to restore: a draft that is not empty, or a
  // mark of not knowing.
  const { rascunho, naoSei, nota, estado, erros, conflito } = edicao
  const houve = oQueHouve(estado)
  // Passed to all the fields and also called by hand where no blur will happen.
  const sair = () => formulario.sairDoCampo(id)
  const idDoTitulo = `${idDaPergunta(id)}-titulo`
  return (
    <section id={idDaPergunta(id)} aria-labelledby={idDoTitulo} tabIndex={-1} className="cartao scroll-mt-24 sm:p-5">
      <div className="mb-4 flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
        <h3 id={idDoTitulo} className="font-semibold text-slate-900">
          {titulo}
        </h3>
        {houve && (
          <Selo tom={houve.tom} discreto quebra>
            {houve.texto}
          </Selo>
        )}
      </div>
      <div className="flex flex-col gap-4">
        {falta && <Aviso>Falta responder.</Aviso>}
        {conflito && (
          <Aviso
            papel="alert"
            acoes={
              <>
                {!(respostaVazia(conflito.meu.rascunho) && !conflito.meu.naoSei) && (
                  <Botao variante="secundario" onClick={() => formulario.trazerDeVolta(id)}>
                    Usar a minha resposta
                  </Botao>
                )}
                <Botao variante="fantasma" onClick={() => formulario.esquecerConflito(id)}>
                  Ficar com esta
                </Botao>
              </>
            }
          >
            {conflito.texto}
          </Aviso>
        )}
        {semItem(erros).map(({ mensagem, item }) => (
          <Aviso key={`${item}-${mensagem}`} gravidade="impede">
            {mensagem}
          </Aviso>
        ))}
        <CamposDaPergunta
          pergunta={pergunta}
          rascunho={rascunho}
          erros={falta ? [...erros, ...camposPorPreencher(pergunta, rascunho, escolhas)] : erros}
          escolhas={escolhas}
          aoMudar={novo => formulario.escrever(id, { rascunho: novo })}
          aoSair={sair}
        />
        <div className="border-t border-slate-200 pt-2">
          <LinhaDeMarcar
            checked={naoSei}
            aoMudar={marcado => {
              // Ticking a box is a finished change, with no text field to leave, so sair follows
              // at once. The order matters: the mark has to be written before the question is told
              // that editing ended.
              formulario.escrever(id, { naoSei: marcado })
              sair()
            }}
          >
            Ainda não sei
          </LinhaDeMarcar>
          {naoSei && (
            <CampoForm label="O que falta saber" hint="Para quem vai ajudar com esta resposta.">
              <CaixaDeTexto
                rows={2}
                maxLength={MAIOR_NOTA}
                value={nota}
                aoMudar={texto => formulario.escrever(id, { nota: texto })}
                onBlur={sair}
              />
            </CampoForm>
          )}
        </div>
      </div>
    </section>
  )
})
