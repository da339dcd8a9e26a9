/*
 * Shows the month of the whole team and opens the windows for sending, following up and publishing
 * it. The month and the open person live in the address: irPara writes them and
 * lerLinkDoEspelhoDePonto reads them back on the next render. The month drives the readings of
 * mirrors and envelopes, and the maps of people and signatures derived from them feed the list and
 * the windows. Which window is open, and for whom, is local state, so at most one of the three is
 * shown at a time.
 */
import { Send } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useFichasDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { COLECAO_DOCUMENTOS_PUBLICADOS } from '@/comunicacao/publicados/publicado'
import { publica } from '@/comunicacao/publicados/regrasDeGravacao'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { podeLerColecao } from '@/data/leituras/portao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { CascoComAbas } from '../CascoComAbas'
import { BotaoFolhaDePontoManual } from '../folhaManual/BotaoFolhaDePontoManual'
import { lerLinkDoEspelhoDePonto } from '../folhaManual/linkDoEspelhoDePonto'
import { AssistenteDeEnvio } from './envio/AssistenteDeEnvio'
import { acompanhamentoDosEspelhos, assinaturaDeCadaPessoa } from './envio/acompanhamento'
import { PainelDoAcompanhamento } from './envio/PainelDoAcompanhamento'
import { podeVerAssinaturas, useEnvelopesDoEspelho } from './envio/useEnvelopesDoEspelho'
import { FaltasDoEspelho } from './FaltasDoEspelho'
import { ListaDoEspelho } from './ListaDoEspelho'
import { MesDaPessoa } from './MesDaPessoa'
import { mesEmConferencia } from './mesEmConferencia'
import { PublicarNoPortal } from './PublicarNoPortal'
import { RespostasDoPortal } from './RespostasDoPortal'
import { useEspelhosDoMes } from './useEspelhosDoMes'

export function EspelhoPontoPage() {
  const sessao = useAuth()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  // Replaces the history entry, so the back button does not step through each month or person
  // looked at. An empty pessoa closes the person's window.
  const irPara = (lugar: { mes?: Mes; pessoa: string }) => trocarEndereco(comParametros(lugar), { replace: true })
  const { mes: pedido, pessoa } = lerLinkDoEspelhoDePonto(String(endereco))
  const { data: equipe } = useFichasDaEquipe()
  // A month in the address wins; without one, the page falls back to the month that
  // mesEmConferencia picks from today and the team.
  const mes = pedido ?? mesEmConferencia(hoje(), equipe)
  const [janela, setJanela] = useState<'envio' | 'acompanhamento' | 'portal' | null>(null)
  const [quemRecebe, setQuemRecebe] = useState<string[]>([])
  const { quadro, espelhos, andamento, falha } = useEspelhosDoMes(mes)
  const veAssinaturas = podeVerAssinaturas(sessao)
  const envelopes = useEnvelopesDoEspelho(mes, veAssinaturas)
  const falhaDosEnvelopes = estadoDasLeituras(envelopes).erro
  // False without the permission or when the envelope reading fails. The signature column, the
  // follow-up and the sending button then disappear, but the list of hours still works.
  const comEnvelopes = veAssinaturas && !falhaDosEnvelopes

  // While espelhos is missing, new Map(undefined) gives an empty map, so the code below needs no
  // null check.
  const pessoas = useMemo(
    () =>
      new Map(
        espelhos?.linhas.map(linha => [
          linha.func.id,
          { ...linha, nome: linha.func.nome, retrato: linha.pessoaDoEspelho.retrato },
        ]),
      ),
    [espelhos],
  )
  const acompanhamento = useMemo(() => {
    // Keeps envelopes that came from a time mirror and belong to someone in this month's list;
    // until pessoas is filled, none pass.
    const daLista = envelopes.data.filter(
      ({ origem }) => origem?.tipo === 'espelho-ponto' && pessoas.has(origem.funcionarioId),
    )
    return acompanhamentoDosEspelhos(daLista, mes, pessoas, agoraEmISO())
  }, [envelopes.data, mes, pessoas])
  const assinaturas = useMemo(() => assinaturaDeCadaPessoa(acompanhamento.linhas), [acompanhamento])

  // An id in the address that is not in this month's list gives undefined, and no window opens.
  const aberta = pessoas.get(pessoa ?? '')
  // Clears the person too, since whoever was open may not be in the new month.
  const mudarMes = (novo: Mes) => irPara({ mes: novo, pessoa: '' })
  const fechar = () => setJanela(null)
  // Both states change in the same render, so the window already finds its ids when it mounts.
  // PublicarNoPortal reads them only at that moment. An empty list opens the window with nobody
  // passed in.
  const abrirCom = (qual: 'envio' | 'portal', ids: string[]) => {
    setQuemRecebe(ids)
    setJanela(qual)
  }
  const podePublicar = !!sessao.ator && publica(sessao.ator)

  function conteudo() {
    if (falha) return <ErroComTentar mensagem={falha} />
    // Waits for the envelopes as well: drawn earlier, the list could show people as not sent
    // merely because their envelopes had not arrived.
    if (!quadro || !espelhos || envelopes.carregando)
      return (
        <>
          <Esqueleto linhas={8} altura="h-12" />
          {andamento && andamento.feitos < andamento.total && (
            <p role="status" className="text-sm text-slate-600 tabular-nums">
              Apurando {andamento.feitos} de {andamento.total} pessoas…
            </p>
          )}
        </>
      )
    // A failed envelope reading is shown above the list, not in place of it, because the hours do
    // not depend on it.
    return (
      <>
        {falhaDosEnvelopes && <ErroComTentar mensagem={falhaDosEnvelopes} />}
        <RespostasDoPortal
          espelhos={espelhos}
          pessoas={pessoas}
          podeLer={!!sessao.ator && podeLerColecao(COLECAO_DOCUMENTOS_PUBLICADOS, sessao.ator) === 'assina'}
          aoPublicarDeNovo={podePublicar ? ids => abrirCom('portal', ids) : undefined}
        />
        <ListaDoEspelho
          mes={mes}
          linhas={espelhos.linhas}
          quadro={quadro}
          assinaturas={comEnvelopes ? assinaturas : null}
          aoAbrir={id => irPara({ mes, pessoa: id })}
          aoEnviarDeNovo={ids => abrirCom('envio', ids)}
        />
        {espelhos.linhas.length > 0 && <FaltasDoEspelho linhas={espelhos.linhas} mes={mes} />}
        {aberta && <MesDaPessoa pessoa={aberta.func} espelhos={espelhos} aoFechar={() => irPara({ pessoa: '' })} />}
      </>
    )
  }

  // Publishing and follow-up stay disabled until the mirrors are ready. Sending does not wait,
  // since its assistant accepts espelhos as null.
  const acoes = (
    <>
      <CampoMes setas ate={hoje().slice(0, 7)} valor={mes} aoMudar={mudarMes} />
      <OutrasAcoes>
        <BotaoFolhaDePontoManual />
        {podePublicar && (
          <Botao variante="secundario" disabled={!espelhos} onClick={() => abrirCom('portal', [])}>
            Publicar no portal
          </Botao>
        )}
        {comEnvelopes && (
          <Botao variante="secundario" disabled={!espelhos} onClick={() => setJanela('acompanhamento')}>
            Acompanhar assinaturas
          </Botao>
        )}
      </OutrasAcoes>
      {comEnvelopes && (
        <Botao icone={<Send aria-hidden size={16} />} onClick={() => abrirCom('envio', [])}>
          Enviar para assinatura
        </Botao>
      )}
    </>
  )
  // The windows sit outside conteudo(), so the sending assistant can change the month and stay
  // open while the list behind it goes back to its skeleton, as long as quadro is present.
  return (
    <Pagina>
      <CascoComAbas descricao="O mês de cada pessoa: dias, horas e saldo." acoes={acoes}>
        {conteudo()}
      </CascoComAbas>
      {janela === 'acompanhamento' && (
        <PainelDoAcompanhamento competencia={mes} acompanhamento={acompanhamento} aoFechar={fechar} />
      )}
      {janela === 'portal' && quadro && espelhos && (
        <PublicarNoPortal quadro={quadro} espelhos={espelhos} quemRecebe={quemRecebe} aoFechar={fechar} />
      )}
      {janela === 'envio' && quadro && (
        <AssistenteDeEnvio
          mes={mes}
          quemRecebe={quemRecebe}
          aoMudarMes={mudarMes}
          quadro={quadro}
          espelhos={envelopes.carregando ? null : espelhos}
          envelopes={envelopes.data}
          aoFechar={fechar}
        />
      )}
    </Pagina>
  )
}
