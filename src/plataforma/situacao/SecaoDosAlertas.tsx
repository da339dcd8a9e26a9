/*
 * Shows the platform's health: open alerts first, then routines that need attention, then the
 * resolved history. The data comes from useAlertasDaPlataforma, while the client list serves only
 * to turn ids into names. Open and resolved alerts share the same text component, which adapts to
 * whether the alert has ended.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAmbientes } from '../console/useAmbientes'
import { type AlertaDaPlataforma, atrasoDaRotina, ondeFalha, tituloDoAlerta } from './alertas'
import { useAlertasDaPlataforma } from './useAlertasDaPlataforma'

/**
 * The caller passes the name lookup in, so the client list is read once for the whole section and
 * not for each alert.
 */
function TextoDoAlerta({
  alerta,
  nomeDoCliente,
}: {
  alerta: AlertaDaPlataforma
  nomeDoCliente: (id: string) => string
}) {
  // resolvidoEm picks the wording: with it, a closed period from desde to resolvidoEm; without it,
  // the start and the latest occurrence.
  const { ambientes, erro, desde, ultimaEm, resolvidoEm } = alerta
  // May come out empty, and then the line saying where is not drawn.
  const onde = ondeFalha(ambientes, nomeDoCliente)
  return (
    <>
      <p className="font-medium">{tituloDoAlerta(alerta)}</p>
      {onde && <p>Em {onde}.</p>}
      <p className="break-words">{erro}</p>
      <p className="text-xs text-slate-600">
        {resolvidoEm
          ? `De ${dataHoraBr(desde)} a ${dataHoraBr(resolvidoEm)}`
          : `Desde ${dataHoraBr(desde)}; a última vez, ${dataHoraBr(ultimaEm)}`}
      </p>
    </>
  )
}

/** O que falhou no servidor: resolve-se sozinho quando volta a dar certo. */
export function SecaoDosAlertas() {
  // lidos guards the empty states: until the reading is done, empty lists would pass for good
  // news, so a skeleton appears instead of the all-clear.
  const { abertos, resolvidos, rotinas, pendentes, lidos } = useAlertasDaPlataforma()
  const { ambientes } = useAmbientes()
  // Falls back to the id while the list is loading, when the client is not in it, or when its name
  // is empty.
  const nomeDoCliente = (id: string) => ambientes?.find(ambiente => ambiente.id === id)?.nome || id
  return (
    <>
      {!lidos && <Esqueleto linhas={2} altura="h-12" />}
      {lidos && pendentes === 0 && <Aviso gravidade="certo">Nada falhou, e as rotinas rodaram na hora.</Aviso>}
      {abertos.map(alerta => (
        <Aviso key={alerta.id} gravidade={alerta.gravidade === 'critico' ? 'impede' : 'atencao'}>
          <TextoDoAlerta alerta={alerta} nomeDoCliente={nomeDoCliente} />
        </Aviso>
      ))}
      {rotinas.map(rotina => (
        <Aviso key={rotina.id} gravidade={rotina.situacao === 'atrasado' ? 'impede' : 'atencao'}>
          <p className="font-medium">{rotina.rotulo}</p>
          <p>{atrasoDaRotina(rotina)}</p>
        </Aviso>
      ))}
      <Cartao>
        <CartaoTitulo>Resolvidos</CartaoTitulo>
        {lidos && resolvidos.length === 0 && <MensagemVazia message="Nenhum alerta resolvido até agora." />}
        <ul className="divide-y divide-slate-200 text-sm">
          {resolvidos.map(alerta => (
            <li key={alerta.id} className="py-2">
              <TextoDoAlerta alerta={alerta} nomeDoCliente={nomeDoCliente} />
            </li>
          ))}
        </ul>
      </Cartao>
    </>
  )
}
