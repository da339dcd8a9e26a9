/*
 * Lets someone prepare a printable book of the people working an event and open it as a document.
 * BookDoEvento turns an event's filled slots into people and hands them to JanelaDoBook, which can
 * take any such list. The window keeps two pieces of state, the options and the set of people left
 * out, and recomputes the warnings from them on each render. Opening waits for the settings and
 * the brand to be read, then passes the HTML from montarBook to abrirPapel.
 */
import { recusa } from '@nuvem/comum/erros'
import { useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoAoLer, estadoDasLeituras } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel } from '@/data/papel/abrir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import type { PropsDoGesto } from '../agenda/gestos'
import { camposExtrasPara } from '../ajustes/cadastroExigido'
import { equipeNasVagas } from '../noite/contasDaNoite'
import { useEventosConfig } from '../noite/useEventosConfig'
import { useMarcaDosEventos } from '../noite/useMarcaDosEventos'
import {
  avisosDoBook,
  CAMPOS_DE_SEMPRE,
  ESCOLHAS_DO_BOOK,
  montarBook,
  type OpcoesDoBook,
  type PessoaDoBook,
} from './montarBook'

/** As fichas da equipe de uma noite, para a casa saber quem vem. */
export function BookDoEvento({ evento, dados, aoFechar }: PropsDoGesto) {
  // Indexed once so that each slot finds its person by id without scanning the list again.
  const prestadores = mapaPorId(dados.prestadores)
  // flatMap both converts and filters: a slot whose prestadorId has no record returns an empty
  // array and disappears, so the book lists only people with a registration.
  const pessoas = equipeNasVagas(evento).flatMap(({ prestadorId, funcao }) => {
    const prestador = prestadores.get(prestadorId)
    return prestador ? [{ prestador, funcao, fotoUrl: prestador.fotoUrl ?? '' }] : []
  })
  return (
    <JanelaDoBook
      pessoas={pessoas}
      titulo={`Equipe — ${evento.localNome}`}
      identificacao={diaBr(evento.data)}
      aoFechar={aoFechar}
    />
  )
}

interface Props {
  pessoas: readonly PessoaDoBook[]
  /**
   * This and identificacao are only starting values; both can be edited in the window.
   */
  titulo: string
  identificacao: string
  aoFechar: () => void
}

export function JanelaDoBook({ pessoas, titulo, identificacao, aoFechar }: Props) {
  const { cfg, funcoes, pronto, erro } = useEventosConfig()
  const { marca, carregando: lendoAMarca } = useMarcaDosEventos()
  // These are the extra registration fields. The same list supplies the checkboxes here, the lines
  // of each card and the height lookup, so the three agree.
  const campos = camposExtrasPara(cfg, funcoes)
  // Stores who is left out and not who is in, so everyone starts selected and no list has to be
  // copied from the props.
  const [fora, setFora] = useState<ReadonlySet<string>>(new Set())
  // useState reads this object on the first render only, so later changes to the titulo or
  // identificacao props do not overwrite what was typed.
  const [opcoes, setOpcoes] = useState<OpcoesDoBook>({
    titulo,
    identificacao,
    capa: true,
    apresentacao: '',
    porPagina: 1,
    numerar: true,
    mostrar: CAMPOS_DE_SEMPRE,
  })
  // Merges the top level only. A change to one switch inside mostrar must therefore spread the
  // current mostrar first, as the checkboxes below do, or the other switches would be lost.
  const mudar = (mudanca: Partial<OpcoesDoBook>) => setOpcoes(antes => ({ ...antes, ...mudanca }))
  // Keeps the order of pessoas, and the numbering follows this filtered list: with three people
  // and the second unticked, the third is printed as 0002.
  const escolhidas = pessoas.filter(({ prestador }) => !fora.has(prestador.id))
  const { mostrar } = opcoes

  // While the settings are not ready, campos may still lack the extra fields, so their state is
  // combined with the brand's before the book can be opened.
  const dosCampos = estadoAoLer('os campos do cadastro', { carregando: !pronto, erro })
  const abrir = useDepoisDeLer(estadoDasLeituras(dosCampos, { carregando: lendoAMarca }), () => {
    // Checked at the click and not by disabling the button, so the person is told what is missing.
    if (!escolhidas.length) throw recusa('Escolha ao menos uma pessoa para o book.')
    // The clock is read at the click, so a window left open past midnight judges ages and expiry
    // dates by the new day.
    const problema = abrirPapel(
      montarBook({ pessoas: escolhidas, opcoes, campos, marca, agoraMs: agoraEmMs() }),
      'o book',
    )
    // abrirPapel reports trouble by returning a message; throwing it as a recusa gives it the same
    // path as the empty selection above.
    if (problema) throw recusa(problema)
    return ''
  })
  return (
    <JanelaDeAcao
      size="lg"
      title="Book da equipe"
      subtitulo="Uma ficha por pessoa, para o cliente saber quem vem"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Abrir o book', oQueSeFazia: 'montar o book', fazer: abrir }}
    >
      {avisosDoBook(escolhidas, opcoes, campos, agoraEmMs()).map(({ texto, nomes }) => (
        <Aviso key={texto}>
          <p className="font-medium">{texto}</p>
          <p>{nomes.join(', ')}</p>
        </Aviso>
      ))}
      <GradeDoFormulario>
        <CampoForm label="Título">
          <CampoTexto maxLength={120} value={opcoes.titulo} aoMudar={novo => mudar({ titulo: novo })} />
        </CampoForm>
        <CampoForm label="Identificação">
          <CampoTexto
            maxLength={80}
            value={opcoes.identificacao ?? ''}
            aoMudar={nova => mudar({ identificacao: nova || null })}
          />
        </CampoForm>
        <CampoForm label="Fichas por página">
          <Selecao
            value={String(opcoes.porPagina)}
            ordenar={false}
            opcoes={['1', '2']}
            aoEscolher={quantas => mudar({ porPagina: quantas === '2' ? 2 : 1 })}
          />
        </CampoForm>
        <CampoForm label="Apresentação na capa" className={CAMPO_INTEIRO}>
          <CaixaDeTexto
            rows={2}
            maxLength={800}
            value={opcoes.apresentacao}
            aoMudar={apresentacao => mudar({ apresentacao })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <div className="flex flex-wrap gap-x-6">
        <LinhaDeMarcar checked={opcoes.capa} aoMudar={capa => mudar({ capa })}>
          Com capa
        </LinhaDeMarcar>
        <LinhaDeMarcar checked={opcoes.numerar} aoMudar={numerar => mudar({ numerar })}>
          Numerar as fichas
        </LinhaDeMarcar>
      </div>
      <GrupoForm label="O que a ficha mostra">
        <div className="grid gap-x-4 sm:grid-cols-2">
          {ESCOLHAS_DO_BOOK.map(({ campo, rotulo, pessoal }) => (
            <LinhaDeMarcar
              key={campo}
              checked={mostrar[campo]}
              aoMudar={sim => mudar({ mostrar: { ...mostrar, [campo]: sim } })}
              detalhe={pessoal && 'dado pessoal'}
            >
              {rotulo}
            </LinhaDeMarcar>
          ))}
          {campos.map(({ id, rotulo }) => (
            <LinhaDeMarcar
              key={id}
              checked={mostrar.extras.includes(id)}
              aoMudar={sim =>
                mudar({
                  mostrar: {
                    ...mostrar,
                    extras: sim ? [...mostrar.extras, id] : mostrar.extras.filter(outro => outro !== id),
                  },
                })
              }
            >
              {rotulo}
            </LinhaDeMarcar>
          ))}
        </div>
      </GrupoForm>
      <GrupoForm label={`Quem entra (${escolhidas.length} de ${pessoas.length})`}>
        <div className="grid max-h-60 gap-x-4 overflow-y-auto sm:grid-cols-2">
          {pessoas.map(({ prestador: { id, nome }, funcao }) => (
            <LinhaDeMarcar
              key={id}
              checked={!fora.has(id)}
              aoMudar={entra => setFora(new Set(entra ? [...fora].filter(outro => outro !== id) : [...fora, id]))}
              detalhe={funcao}
            >
              {nome}
            </LinhaDeMarcar>
          ))}
        </div>
      </GrupoForm>
    </JanelaDeAcao>
  )
}
