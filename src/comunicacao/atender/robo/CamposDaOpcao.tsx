/*
 * Renders the fields that edit one menu option of the bot. The option itself lives with the
 * caller: the fields show what is in `opcao` and report a change through `mudar`, and the new
 * value appears once the caller passes the option back. The keyword field alone also keeps its raw
 * text, because a list of words cannot hold a half-typed comma. Which fields appear after the
 * destination depends on `opcao.destino`.
 */
import { useState } from 'react'
import { CampoForm, comoCampo } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { PropsDoControle } from '@/data/ui/formulario/controle'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import type { Grupo } from '@/sessao/tipos'
import type { OpcaoDoMenu } from './atendimento'

const DESTINOS = { setor: 'Um setor (grupo)', humano: 'Fila geral de atendimento', encerrar: 'Só responde e encerra' }

/**
 * Empty pieces are dropped, so "rh, , férias," gives ['rh', 'férias'] and a blank text gives an
 * empty list.
 */
const separar = (texto: string): string[] =>
  texto
    .split(',')
    .map(palavra => palavra.trim())
    .filter(Boolean)

interface PropsDasPalavras extends PropsDoControle {
  palavras: string[]
  aoMudar: (palavras: string[]) => void
}

/** O texto fica como se digita: refeito a cada letra, a vírgula que começa a palavra seguinte sumiria. */
const CampoDePalavras = comoCampo(function CampoDePalavras({ palavras, aoMudar, ...resto }: PropsDasPalavras) {
  const [texto, setTexto] = useState(palavras.join(', '))
  // The typed text is kept while it still yields the words in the prop: "rh, " splits into ['rh'],
  // which equals the prop, so the trailing comma stays on screen. If the words change from
  // outside, the two differ and the list from the prop is shown.
  const mostrado = separar(texto).join() === palavras.join() ? texto : palavras.join(', ')
  return (
    <CampoTexto
      {...resto}
      placeholder="holerite, contracheque, férias, atestado"
      value={mostrado}
      aoMudar={novo => {
        setTexto(novo)
        aoMudar(separar(novo))
      }}
    />
  )
})

interface Props {
  opcao: OpcaoDoMenu
  grupos: readonly Grupo[]
  erro?: string | false | null
  /**
   * Receives just the changed fields, so the caller has to merge them into the option.
   */
  mudar: (mudanca: Partial<OpcaoDoMenu>) => void
}

/**
 * A new destination sends `destino` alone: the chosen group or the written answer stays in the
 * option when its field disappears, and shows again if the destination returns. An option without
 * `ativa` counts as on.
 */
export const CamposDaOpcao = ({ opcao, grupos, erro, mudar }: Props) => (
  <>
    <LinhaDeMarcar className={CAMPO_INTEIRO} checked={opcao.ativa !== false} aoMudar={ativa => mudar({ ativa })}>
      {opcao.ativa === false ? 'Desativada' : 'Ativa'}
    </LinhaDeMarcar>
    <CampoForm label="Título (aparece na lista — até 24 caracteres)" error={erro}>
      <CampoTexto
        maxLength={24}
        placeholder="Ex.: RH / Departamento Pessoal"
        value={opcao.titulo}
        aoMudar={titulo => mudar({ titulo })}
      />
    </CampoForm>
    <CampoForm label="Linha de apoio (opcional, até 72)">
      <CampoTexto
        maxLength={72}
        placeholder="Ex.: Holerite, férias, benefícios"
        value={opcao.descricao ?? ''}
        aoMudar={descricao => mudar({ descricao })}
      />
    </CampoForm>
    <CampoForm label="Vai para">
      <Selecao opcoes={DESTINOS} value={opcao.destino} aoEscolher={destino => mudar({ destino })} />
    </CampoForm>
    {opcao.destino === 'setor' && (
      <CampoForm
        label="Qual setor"
        hint={opcao.setorId ? undefined : 'Sem um grupo, a conversa vai para a fila de todos.'}
      >
        <Selecao
          opcoes={grupos}
          vazio="— escolha o grupo —"
          semOpcoes={SEM_CADASTRO.grupo}
          value={opcao.setorId ?? ''}
          aoEscolher={setorId => mudar({ setorId: setorId || null })}
        />
      </CampoForm>
    )}
    {opcao.destino === 'encerrar' && (
      <CampoForm label="Resposta pronta (o robô responde isso e encerra)" className={CAMPO_INTEIRO}>
        <CaixaDeTexto
          rows={2}
          placeholder="Ex.: Atendemos 24 horas, todos os dias."
          value={opcao.respostaPronta ?? ''}
          aoMudar={respostaPronta => mudar({ respostaPronta })}
        />
      </CampoForm>
    )}
    <CampoForm label="Palavras-chave (separadas por vírgula)" className={CAMPO_INTEIRO}>
      <CampoDePalavras palavras={opcao.sinonimos} aoMudar={sinonimos => mudar({ sinonimos })} />
    </CampoForm>
  </>
)
