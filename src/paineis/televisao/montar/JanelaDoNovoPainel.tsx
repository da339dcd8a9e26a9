/*
 * Asks for a name and a starting point for a new panel and hands both to aoCriar. The choices stay
 * in local state until the main button is clicked; creating the panel and closing the dialog are
 * left to the caller.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { Janela } from '@/data/ui/janelas/Janela'
import { modelosDeTv } from '../modelosDeTv'
import { MAIOR_NOME } from '../paineisTv'

const EM_BRANCO = { valor: '', titulo: 'Em branco', ajuda: 'Uma tela vazia, para montar do zero.' }

/**
 * Built once when the module loads. The help line joins the screen names with a dot between them,
 * and the blank option comes last so that OPCOES[0], the initial choice, is a ready model.
 */
const OPCOES = [
  ...modelosDeTv.map(({ id, nome, telas }) => ({
    valor: id,
    titulo: nome,
    ajuda: telas.map(tela => tela.nome).join(' · '),
  })),
  EM_BRANCO,
]

interface Props {
  aoFechar: () => void
  aoCriar: (modeloId: string, nome: string) => void
}

export function JanelaDoNovoPainel({ aoFechar, aoCriar }: Props) {
  const [modelo, setModelo] = useState(OPCOES[0]!.valor)
  const [nome, setNome] = useState('')
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Novo painel"
      principal={{ rotulo: 'Criar painel', aoClicar: () => aoCriar(modelo, nome) }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Nome" hint="Sem ele, vale o do modelo.">
          <CampoTexto value={nome} maxLength={MAIOR_NOME} aoMudar={setNome} />
        </CampoForm>
        <CartoesDeOpcao rotulo="Começar de" valor={modelo} opcoes={OPCOES} aoMudar={setModelo} />
      </div>
    </Janela>
  )
}
