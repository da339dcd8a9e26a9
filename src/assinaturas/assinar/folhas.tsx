import { useEffect, useState } from 'react'
import { carregarFonteDaAssinatura } from '@/data/fontes/carregarFontes'
import { FONTE_DA_ASSINATURA, familiaComReserva } from '@/data/fontes/fontesDoEstudio'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { AssinaturaFeita } from '../contratos'
import type { CampoDeAssinatura } from '../tipos'
import { rotuloDoTexto } from './guiaDoPreenchimento'
import { LETRAS_DO_MOTIVO, MAXIMO_DO_TEXTO, OUTRO_MOTIVO, temLetrasDeMotivo } from './montarResposta'
import { BotaoPrincipal, BotaoSecundario } from './pecas/botoes'
import { FolhaDeBaixo } from './pecas/FolhaDeBaixo'

const MAXIMO_DO_NOME = 80
const MINIMO_DO_NOME = 3

const nomeLimpo = (nome: string): string => nome.replace(/\s+/g, ' ').trim()

function Manuscrito({ nome }: { nome: string }) {
  useEffect(carregarFonteDaAssinatura, [])
  return (
    <span className="block text-3xl break-words" style={{ fontFamily: familiaComReserva(FONTE_DA_ASSINATURA) }}>
      {nome}
    </span>
  )
}

export function PreviaDaAssinatura({ assinatura }: { assinatura: AssinaturaFeita | null }) {
  if (assinatura?.tipo === 'desenhada')
    return <img src={assinatura.png} alt="Sua assinatura" className="h-20 w-full object-contain" />
  if (assinatura?.tipo === 'digitada') return <Manuscrito nome={assinatura.nome} />
  return <p className="text-slate-600">Ainda não assinou.</p>
}

interface PropsDoNome {
  sugestao: string
  cor: string
  aoUsar: (nome: string) => void
  aoFechar: () => void
}

export function DigitarNome({ sugestao, cor, aoUsar, aoFechar }: PropsDoNome) {
  const [nome, setNome] = useState(sugestao.slice(0, MAXIMO_DO_NOME))
  const limpo = nomeLimpo(nome)
  return (
    <FolhaDeBaixo titulo="Digitar meu nome" aoFechar={aoFechar}>
      <CampoForm label="Seu nome completo">
        <CampoTexto
          autoFocus
          autoComplete="name"
          autoCapitalize="words"
          value={nome}
          aoMudar={texto => setNome(texto.slice(0, MAXIMO_DO_NOME))}
        />
      </CampoForm>
      <div>
        <p className="text-sm text-slate-600">Como vai aparecer</p>
        <Manuscrito nome={limpo} />
      </div>
      <BotaoPrincipal cor={cor} desligado={limpo.length < MINIMO_DO_NOME} onClick={() => aoUsar(limpo)}>
        Usar esta assinatura
      </BotaoPrincipal>
    </FolhaDeBaixo>
  )
}

interface PropsDoTexto {
  campo: CampoDeAssinatura
  valor: string
  cor: string
  aoSalvar: (texto: string) => void
  aoFechar: () => void
}

export function EditarTexto({ campo, valor, cor, aoSalvar, aoFechar }: PropsDoTexto) {
  const [texto, setTexto] = useState(valor)
  const titulo = rotuloDoTexto(campo) || 'Texto'
  const emBranco = campo.obrigatorio && !texto.trim()
  return (
    <FolhaDeBaixo titulo={titulo} aoFechar={aoFechar}>
      <form
        className="flex flex-col gap-4"
        onSubmit={evento => {
          evento.preventDefault()
          if (!emBranco) aoSalvar(texto.trim())
        }}
      >
        <CampoForm label={`${titulo}${campo.obrigatorio ? ' (obrigatório)' : ''}`}>
          <CampoTexto autoFocus value={texto} aoMudar={novo => setTexto(novo.slice(0, MAXIMO_DO_TEXTO))} />
        </CampoForm>
        <BotaoPrincipal tipo="submit" cor={cor} desligado={emBranco}>
          Salvar
        </BotaoPrincipal>
      </form>
    </FolhaDeBaixo>
  )
}

interface PropsDaRecusa {
  /** Com ela, acaba para todos. */
  encerra: boolean
  motivos: readonly string[]
  enviando: boolean
  erro: string
  aoRecusar: (motivoDaLista: string, texto: string) => void
  aoFechar: () => void
}

const oQueAcontece = (encerra: boolean): string =>
  encerra
    ? 'Ao recusar, o documento é encerrado e quem enviou é avisado.'
    : 'A sua recusa fica registrada e quem enviou é avisado.'

export function DialogoDeRecusa({ encerra, motivos, enviando, erro, aoRecusar, aoFechar }: PropsDaRecusa) {
  const [motivo, setMotivo] = useState('')
  const [texto, setTexto] = useState('')
  const comLista = motivos.length > 0
  const pedeTexto = !comLista || motivo === OUTRO_MOTIVO
  const pronto = (!comLista || !!motivo) && (!pedeTexto || temLetrasDeMotivo(texto))
  const rotulo = comLista ? 'Explique com as suas palavras' : 'Motivo da recusa'
  return (
    <FolhaDeBaixo titulo="Recusar o documento" aoFechar={aoFechar}>
      <p>{oQueAcontece(encerra)}</p>
      {comLista && (
        <CampoForm label="Motivo da recusa (obrigatório)">
          <Selecao quebrar opcoes={motivos} vazio="Escolha o motivo" value={motivo} aoEscolher={setMotivo} />
        </CampoForm>
      )}
      <CampoForm label={`${rotulo} ${pedeTexto ? '(obrigatório)' : '(opcional)'}`}>
        <CaixaDeTexto rows={4} value={texto} aoMudar={novo => setTexto(novo.slice(0, LETRAS_DO_MOTIVO.maximo))} />
      </CampoForm>
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      <BotaoPrincipal cor="#b91c1c" desligado={!pronto} ocupado={enviando} onClick={() => aoRecusar(motivo, texto)}>
        {enviando ? 'Enviando…' : 'Recusar o documento'}
      </BotaoPrincipal>
      <BotaoSecundario onClick={aoFechar}>Voltar</BotaoSecundario>
    </FolhaDeBaixo>
  )
}
