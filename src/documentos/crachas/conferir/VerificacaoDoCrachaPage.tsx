/*
 * Shows whoever scans a badge's QR code whether the badge is valid, with no account needed. The
 * address supplies the organisation and the token, CrachaDoCodigo asks the server about them, and
 * Veredito draws the answer. Until the answer comes the page shows a waiting state, and a failed
 * request shows an error with a retry button, so a lost connection is not mistaken for an invalid
 * badge.
 */
import { CircleCheck, CircleX, UserRound } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { ehDiaIso } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { diaBr, horaComSegundos } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { type LinhaDeValor, Valores } from '@/data/ui/pagina/Valores'
import { conferirCracha } from '../crachaVerificacao'
import type { CrachaConferido, EstadoDoCracha } from './tipos'

/**
 * Shared by the four states that are not valid: they look alike and differ only in the
 * explanation.
 */
const INVALIDO = { manchete: 'CRACHÁ INVÁLIDO', cor: '#b91c1c', Icone: CircleX }

/**
 * The Record type demands an entry for each state, so a new one in EstadoDoCracha does not compile
 * until it has a verdict here.
 */
const VEREDITOS: Record<EstadoDoCracha, typeof INVALIDO & { explicacao: string }> = {
  valido: {
    manchete: 'CRACHÁ VÁLIDO',
    cor: '#047857',
    Icone: CircleCheck,
    explicacao: 'Compare a foto e o nome com os de quem está com o crachá.',
  },
  revogado: { ...INVALIDO, explicacao: 'Este crachá foi trocado por um mais novo.' },
  desligado: {
    ...INVALIDO,
    explicacao: 'O contrato desta pessoa com a empresa acabou, e este crachá deixou de valer.',
  },
  vencido: { ...INVALIDO, explicacao: 'A Carteira Nacional de Vigilante deste crachá venceu.' },
  inexistente: { ...INVALIDO, explicacao: 'Este código não é de nenhum crachá emitido por este sistema.' },
}

/**
 * A date that is missing or malformed becomes an empty string rather than a wrong day.
 */
const diaConferido = (valor: unknown): string => (ehDiaIso(valor) ? diaBr(valor) : '')

function instanteConferido(valor: unknown): string {
  const ms = paraMs(valor)
  return ms === null ? '' : `${diaBr(ms)}, ${horaComSegundos(ms)}`
}

/** Quem aponta o celular para o QR de um crachá cai aqui, sem conta. */
export function VerificacaoDoCrachaPage() {
  // O endereço copiado pela metade também chega aqui: para ele, o crachá não existe.
  const [orgId = '', token = ''] = (useParams()['*'] ?? '').split('/')
  // The key remounts CrachaDoCodigo when the address changes. Without it, the previous badge's
  // answer would stay in state, and the effect would return early and keep showing it for the new
  // code.
  return (
    <main className="min-h-dvh bg-slate-100 p-4 sm:py-10">
      <div className="cartao mx-auto max-w-md overflow-hidden p-0">
        <CrachaDoCodigo key={`${orgId}/${token}`} orgId={orgId} token={token} />
      </div>
    </main>
  )
}

function CrachaDoCodigo({ orgId, token }: { orgId: string; token: string }) {
  // At most one of these two is filled at a time; while both are empty, the request is under way.
  const [resposta, setResposta] = useState<CrachaConferido>()
  const [falha, setFalha] = useState('')

  useEffect(() => {
    // With an answer or a failure in hand there is nothing to ask. The retry button empties falha,
    // which is a dependency, so the effect runs again and sends a new request.
    if (resposta || falha) return
    // Set on cleanup, so an answer that arrives after the component has left or the address has
    // changed is dropped.
    let saiu = false
    conferirCracha(orgId, token).then(
      cracha => saiu || setResposta(cracha),
      (erro: Error) => saiu || setFalha(erro.message),
    )
    return () => {
      saiu = true
    }
  }, [orgId, token, resposta, falha])

  if (falha)
    return (
      <Aviso
        gravidade="impede"
        papel="alert"
        className="m-4 text-base"
        acoes={
          <Botao variante="secundario" onClick={() => setFalha('')}>
            Tentar de novo
          </Botao>
        }
      >
        {falha}
      </Aviso>
    )
  if (!resposta)
    return (
      <div className="p-5" role="status">
        <p className="mb-3 text-slate-700">Procurando este crachá…</p>
        <Esqueleto linhas={5} />
      </div>
    )
  return <Veredito cracha={resposta} />
}

function Veredito({ cracha }: { cracha: CrachaConferido }) {
  // The state comes from the server and may be one this page does not know; it then reads as an
  // invalid badge instead of breaking the page.
  const { manchete, cor, Icone, explicacao } = VEREDITOS[cracha.estado] ?? VEREDITOS.inexistente
  const detalhes: LinhaDeValor[] = [
    ['Nome', cracha.nome],
    ['Nome hoje', cracha.nomeDeHoje],
    ['Função', cracha.funcao],
    ['Função hoje', cracha.funcaoDeHoje],
    ['Empresa', cracha.empresa],
    ['CNV', cracha.cnv],
    ['Validade da CNV', diaConferido(cracha.cnvValidade)],
    ['Emitido em', diaConferido(cracha.emitidoEm)],
    ['Conferido em', instanteConferido(cracha.conferidoEm)],
  ]
  return (
    <>
      <header
        className="flex flex-col items-center gap-1.5 px-5 py-6 text-center text-white"
        style={{ background: cor }}
      >
        <Icone aria-hidden size={52} />
        <h1 className="text-2xl font-bold">{manchete}</h1>
        <p>{explicacao}</p>
      </header>
      <div className="flex flex-col items-center gap-4 p-5">
        {cracha.foto ? (
          <img src={cracha.foto} alt={`Foto de ${cracha.nome}`} className="h-40 w-30 rounded-lg object-cover" />
        ) : (
          <span aria-hidden className="grid h-40 w-30 place-items-center rounded-lg bg-slate-100 text-slate-400">
            <UserRound size={64} />
          </span>
        )}
        <div className="w-full">
          <Valores letraGrande linhas={detalhes} />
        </div>
      </div>
    </>
  )
}
