/*
 * Assembles the closing screen of one night's report: status, notices, seven steps, what is still
 * lacking, the actions and the history. useRelatorioDaNoite supplies the data and the mudar
 * function, and the same relatorio object is handed to the steps and to the hooks for actions and
 * photos. The steps write through it, and the next render works out from f which of them are done.
 * A step can be edited only when the report is not locked and the signed-in user has the right to
 * fill it in.
 */
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import type { Evento } from '../tipos'
import type { FotoDoRelatorio } from '../tiposDaNoite'
import { AchadosEApreensoes } from './AchadosEApreensoes'
import { AcoesDoFechamento } from './AcoesDoFechamento'
import { ConferirEfetivo } from './ConferirEfetivo'
import { DadosDaNoite, EncerramentoDaNoite } from './DadosDaNoite'
import { preencheRelatorio } from './direitos'
import { EtapaDoFechamento } from './EtapaDoFechamento'
import { FaltasDoRelatorio } from './FaltasDoRelatorio'
import { BotaoDeFotos, FotosDaSecao } from './FotosDoRelatorio'
import { OcorrenciasNoRelatorio } from './OcorrenciasNoRelatorio'
import { contarPorFuncao, quantosPorFuncao } from './presencasNoRelatorio'
import { trilhaDoRelatorio } from './relatorio'
import { SeloDoRelatorio } from './SeloDoRelatorio'
import { useAcoesDoRelatorio } from './useAcoesDoRelatorio'
import { type GestosDoFechamento, useFotografar } from './useFotografar'
import { type RelatorioNaTela, useRelatorioDaNoite } from './useRelatorioDaNoite'

type Secao = FotoDoRelatorio['secao']

/**
 * The order here is the order on screen. The as const keeps each secao as a literal, so that it
 * fits the section type the photo components expect. The closing photo is offered but does not
 * count towards the step being done, which looks only at equipe and evento.
 */
const FOTOS_DA_NOITE = [
  { secao: 'equipe', rotulo: 'Foto da equipe em forma' },
  { secao: 'evento', rotulo: 'Foto do evento em andamento' },
  { secao: 'encerramento', rotulo: 'Foto do encerramento' },
] as const

/**
 * Each section pairs an upload button with its own gallery. There is a single cover for the whole
 * report, so choosing one in any section replaces the fotoCapaId set from another.
 */
function FotosDaNoite({ relatorio: { f, fotos, mudar, removerFoto }, fotografar, estaSubindo }: GestosDoFechamento) {
  return FOTOS_DA_NOITE.map(({ secao, rotulo }) => (
    <div key={secao} className="flex flex-col gap-2">
      <BotaoDeFotos secao={secao} rotulo={rotulo} subindo={estaSubindo(secao)} aoEscolher={fotografar} />
      <FotosDaSecao
        fotos={fotos}
        secao={secao}
        capaId={f.fotoCapaId}
        aoRemover={foto => void removerFoto(foto)}
        aoEscolherCapa={fotoCapaId => mudar({ fotoCapaId })}
      />
    </div>
  ))
}

/**
 * The signature pad is mounted only while assinando is true, so each signing starts a new one.
 * Signing again replaces the stored signature, and cancelling leaves the earlier one as it was.
 */
function QuemResponde({ f, mudar }: RelatorioNaTela) {
  const { ator } = useAuth()
  const [assinando, setAssinando] = useState(false)
  const { assinatura } = f
  return (
    <>
      {assinatura ? (
        <div className="flex flex-wrap items-center gap-3 text-sm">
          <img src={assinatura.rubricaDataUrl} alt="Assinatura" className="h-14 rounded border border-slate-200" />
          <span className="font-medium text-slate-900">{assinatura.nome}</span>
        </div>
      ) : (
        <p className="text-sm text-slate-700">É a assinatura de quem responde pelo que o relatório diz.</p>
      )}
      <Botao
        variante={assinatura ? 'secundario' : 'primario'}
        className="self-start"
        onClick={() => setAssinando(true)}
      >
        {assinatura ? 'Assinar de novo' : 'Assinar o relatório'}
      </Botao>
      {assinando && (
        <AssinaturaPad
          titulo={ator?.nome ?? ''}
          confirmarLabel="Confirmar assinatura"
          aoCancelar={() => setAssinando(false)}
          aoConfirmar={rubricaDataUrl => {
            // The name comes from the session and not from a typed field, and the time is taken at
            // the moment of confirmation. Both are stored with the drawing, so the signature keeps
            // them even if the session changes later.
            mudar({ assinatura: { nome: ator?.nome ?? '', cargo: '', em: agoraEmISO(), rubricaDataUrl } })
            setAssinando(false)
          }}
        />
      )}
    </>
  )
}

/** O relatório de uma noite, do preenchimento à entrega à casa. */
export function FechamentoDaNoite({ evento }: { evento: Evento }) {
  const { ator } = useAuth()
  const temServidor = useTemServidor()
  // Called once here and passed down, so that the steps, the actions and the notices all work on
  // the same report.
  const relatorio = useRelatorioDaNoite(evento)
  const acoes = useAcoesDoRelatorio(evento, relatorio)
  // useFotografar also runs once, which gives the photo step and the found-items step the same
  // upload functions and state.
  const gestos = { relatorio, ...useFotografar(relatorio) }
  const { f, fotos, ocorrencias, conferencia, travado, gravando, carregando, erro } = relatorio
  // Without a signed-in user this is false, and the steps open for reading only. It is kept apart
  // from travado because the actions below need to know about the right itself.
  const pode = !!ator && preencheRelatorio(ator)
  // These returns must stay below the hooks, since React requires the same hooks in the same order
  // on each render. The error is tested first, so a failed read shows its message and not an
  // endless skeleton.
  if (erro) return <ErroComTentar mensagem={erro} />
  if (carregando) return <Esqueleto linhas={8} altura="h-12" />

  const temFoto = (secao: Secao) => fotos.some(foto => foto.secao === secao)
  // True when some occurrence has a class neither in its own record nor in the report's
  // ocorrenciasTipo. Rectifications are skipped, as they carry retificaId and are not classified
  // themselves. With two occurrences, one typed at registration and one with no entry in the map,
  // the result is true and step 4 stays open.
  const semClasse = ocorrencias.some(o => !o.retificaId && !o.tipo && !f.ocorrenciasTipo[o.id])
  // Each item needs a receiver that is not just spaces, and a confirmation. An empty list passes,
  // so when nothing is listed step 5 depends only on houveAchados having been answered.
  const achadosResolvidos = f.achados.every(({ entregueA, confirmado }) => entregueA.trim() && confirmado)
  // A line that begins with a space is drawn indented and then trimmed, so the leading space is
  // what marks a detail under the line before it. The text also serves as the React key, so lines
  // need to differ from one another.
  const trilha = trilhaDoRelatorio(f)
  // The general notice about a changed team gives way to the two specific ones, so it appears only
  // when neither late arrivals nor late occurrences explain the change. In step 4 the warning
  // follows a priority: still reading, then missing class, then the theft question. The list of
  // what is lacking disappears once the report is locked.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm">
        <SeloDoRelatorio status={f.status} versao={f.versao} />
        <span className="text-slate-600 tabular-nums">{conferencia.progresso}% preenchido</span>
        <span role="status" className="ml-auto text-xs text-slate-600">
          {gravando && (temServidor ? 'Gravando…' : 'Sem sinal: guardado neste aparelho')}
        </span>
      </div>
      {f.status === 'corrigindo' && (
        <Aviso>
          Em correção: a casa continua vendo a versão {f.versao}. Motivo: {f.alteracoes?.at(-1)?.motivo}
        </Aviso>
      )}
      {relatorio.chegaramDepois.length > 0 && (
        <Aviso>
          Chegou depois do fechamento: {quantosPorFuncao(contarPorFuncao(relatorio.chegaramDepois))}. A casa lê isto
          numa nota, fora da contagem. Para entrar nela, reabra para correção e confirme o efetivo.
        </Aviso>
      )}
      {relatorio.ocorrenciasDepois > 0 && (
        <Aviso>
          {pluralizar(relatorio.ocorrenciasDepois, 'ocorrência registrada', 'ocorrências registradas')} depois do
          fechamento, que a casa não lê. Para sair no relatório, reabra para correção.
        </Aviso>
      )}
      {f.mudouDepois && !relatorio.chegaramDepois.length && !relatorio.ocorrenciasDepois && (
        <Aviso>
          A equipe mudou depois do fechamento, e a casa lê a de então. Para ela ler a de agora, reabra para correção e
          confirme o efetivo.
        </Aviso>
      )}
      <div className="flex flex-col gap-2">
        <EtapaDoFechamento
          travada={travado || !pode}
          numero={1}
          titulo="Efetivo"
          feito={!!f.efetivoConfirmado}
          aviso={relatorio.presencas.length ? 'falta confirmar' : 'sem presenças'}
        >
          <ConferirEfetivo {...relatorio} />
        </EtapaDoFechamento>
        <EtapaDoFechamento
          travada={travado || !pode}
          numero={2}
          titulo="Fotos"
          feito={temFoto('equipe') && temFoto('evento')}
          aviso="faltam fotos"
        >
          <FotosDaNoite {...gestos} />
        </EtapaDoFechamento>
        <EtapaDoFechamento
          travada={travado || !pode}
          numero={3}
          titulo="A noite"
          feito={f.publicoAproximado !== null}
          aviso="público em branco"
        >
          <DadosDaNoite {...relatorio} />
        </EtapaDoFechamento>
        <EtapaDoFechamento
          travada={travado || !pode}
          numero={4}
          titulo="Ocorrências"
          feito={!relatorio.lendoOcorrencias && !semClasse && f.houveFurto !== null}
          aviso={relatorio.lendoOcorrencias ? 'lendo…' : semClasse ? 'falta classificar' : 'houve furto?'}
        >
          <OcorrenciasNoRelatorio evento={evento} relatorio={relatorio} />
        </EtapaDoFechamento>
        <EtapaDoFechamento
          travada={travado || !pode}
          numero={5}
          titulo="Achados e apreensões"
          feito={f.houveAchados !== null && achadosResolvidos}
          aviso={f.houveAchados === null ? 'houve achados?' : 'falta a entrega'}
        >
          <AchadosEApreensoes {...gestos} />
        </EtapaDoFechamento>
        <EtapaDoFechamento
          travada={travado || !pode}
          numero={6}
          titulo="Encerramento"
          feito={!!f.encerramento.gerenciaEncerrouAs && !!f.encerramento.varreduraAs}
          aviso="faltam as horas"
        >
          <EncerramentoDaNoite {...relatorio} />
        </EtapaDoFechamento>
        <EtapaDoFechamento
          travada={travado || !pode}
          numero={7}
          titulo="Assinatura"
          feito={!!f.assinatura}
          aviso="falta assinar"
        >
          <QuemResponde {...relatorio} />
        </EtapaDoFechamento>
      </div>
      {!travado && <FaltasDoRelatorio {...conferencia} />}
      <AcoesDoFechamento relatorio={relatorio} acoes={acoes} pode={pode} />
      {trilha.length > 0 && (
        <section aria-label="Histórico do relatório" className="flex flex-col gap-1 text-xs text-slate-600">
          {trilha.map(linha => (
            <p key={linha} className={linha.startsWith(' ') ? 'pl-4' : ''}>
              {linha.trim()}
            </p>
          ))}
        </section>
      )}
    </div>
  )
}
