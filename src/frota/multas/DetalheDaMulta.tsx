/*
 * Shows one traffic fine in a drawer: how its deadline stands, what the notification says, who was
 * driving and, while the driver can still be named to the authority, a form to record that this
 * was done. The car's history around the infraction comes from `useUsosPerto` and serves twice,
 * first to propose a driver and then to decide which use may go on the printed paper as proof.
 * Writes go through a single `acoes` object shared with the inner components, so one write in
 * progress disables the buttons that check `gravando`. The paper is built on request, behind the
 * reading state of the uses and the companies.
 */
import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras, oQueFaltaLer, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import type { Papel } from '@/data/papel/documentoLayout'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { BotoesDoPapel } from '../BotoesDoPapel'
import { lerCnhDoCondutor } from '../regras/cnh'
import type { CnhDoCondutor, MultaDeTransito, Veiculo } from '../tipos'
import {
  aindaSeIndica,
  type HistoriaDoCarro,
  type PrazoDaIndicacao,
  pendenciasDaSituacaoDaMulta,
  prazoDaIndicacao,
  provaAPosse,
  quemDirigia,
  quemSePodeEscolher,
} from './multa'
import { nomeDoArquivoDaIndicacao, papelDaIndicacao } from './papelDaIndicacao'
import { useAcoesDaMulta } from './useAcoesDaMulta'
import { useUsosPerto } from './useUsosPerto'

/**
 * Typed over the whole urgency union, so a new urgency in `multa.ts` does not compile until it
 * gets a severity here. With ten days of warning, 0 to 10 days left is `vence-logo`, and 11 is
 * already `em-dia`.
 */
const GRAVIDADE: Readonly<Record<PrazoDaIndicacao['urgencia'], 'impede' | 'atencao' | 'info' | 'certo'>> = {
  vencida: 'impede',
  'sem-prazo': 'atencao',
  'vence-logo': 'atencao',
  'em-dia': 'info',
  resolvida: 'certo',
}

type Acoes = ReturnType<typeof useAcoesDaMulta>
type Condutor = NonNullable<MultaDeTransito['condutor']>

interface PropsDeQuemDirigia {
  multa: MultaDeTransito
  historia: HistoriaDoCarro
  /** O uso do condutor escolhido tem o carro na hora da infração. */
  provado: boolean
  /**
   * While true, `historia` may still be incomplete, so neither the warning about an uncovered hour
   * nor a proposal is shown.
   */
  procurando: boolean
  acoes: Acoes
}

/**
 * Has two faces: the stored driver with an offer to change, or the choice itself. The second
 * appears when there is no driver yet or after "Trocar", and combines the people drawn from the
 * uses with the full list of registered drivers.
 */
function QuemDirigia({ multa, historia, provado, procurando, acoes }: PropsDeQuemDirigia) {
  const dosCondutores = useCollection('frota_condutores')
  const condutores = dosCondutores.data
  const [trocando, setTrocando] = useState(false)
  // The current time stands in for the return of a use that is still open. Taken at 08:00, not
  // returned, infraction at 10:00 and now 15:00: the use covers the infraction, unless a later
  // departure or return casts doubt on it.
  const proposta = quemDirigia(multa.infracaoEm, historia, agoraEmISO())
  const { condutor } = multa
  if (condutor && !trocando)
    return (
      <div className="flex flex-wrap items-center justify-between gap-2">
        {condutor.origem === 'uso' && !provado && !procurando && (
          <Aviso gravidade="atencao">
            O uso em que se achou o condutor não cobre a hora desta infração. Confira quem dirigia.
          </Aviso>
        )}
        <p>
          <b className="font-medium text-slate-900">{condutor.nome}</b>{' '}
          {condutor.origem === 'manual' ? '— escolhido à mão.' : provado && 'tinha o carro, pelo uso registrado.'}
        </p>
        {aindaSeIndica(multa) && (
          <Botao variante="escritorio" onClick={() => setTrocando(true)}>
            Trocar
          </Botao>
        )}
      </div>
    )
  // The choice closes only when the write reports success. After a failure `trocando` stays true,
  // so the person can try again without reopening the list.
  const escolher = async (quem: Condutor) => {
    if (await acoes.escolherCondutor(quem)) setTrocando(false)
  }
  // This wait comes before the proposal is shown because an empty history gives the answer "no use
  // registered on this day", which would be a false statement while the uses are still being read.
  if (procurando) return <p role="status">Procurando nos usos do carro…</p>
  // A certain proposal gives a single name, drawn as the primary button. Otherwise each candidate
  // use contributes who took the car and, if different, who brought it back, without repeating a
  // person: someone with two uses that day gets one button.
  const propostos = quemSePodeEscolher(proposta, historia, multa.infracaoEm, agoraEmISO())
  return (
    <div className="flex flex-col gap-3">
      <p>{proposta.explicacao}</p>
      {propostos.length > 0 && (
        <ul className="flex flex-wrap gap-2">
          {propostos.map((quem, i) => (
            <li key={i}>
              <Botao
                variante={proposta.condutor ? 'primario' : 'secundario'}
                disabled={acoes.gravando}
                onClick={() => escolher(quem)}
              >
                {quem.nome}
              </Botao>
            </li>
          ))}
        </ul>
      )}
      <CampoForm
        label="Foi outra pessoa"
        hint={
          oQueFaltaLer(estadoDasLeituras(dosCondutores)) ||
          'Quem não está na lista: cadastre antes a CNH em Condutores.'
        }
      >
        <Selecao
          ordenar
          value=""
          vazio="Escolha entre os condutores"
          opcoes={condutores.filter(({ nome }) => nome)}
          aoEscolher={uid => {
            // The selector hands back only an id, but the fine stores the name too, so it is
            // looked up here; an id without a name writes nothing. Origin `manual` with an empty
            // `usoId` means this choice never counts as proved by a use.
            const nome = condutores.find(({ id }) => id === uid)?.nome
            if (nome) void escolher({ uid, nome, origem: 'manual', usoId: '' })
          }}
        />
      </CampoForm>
    </div>
  )
}

function Indicar({ multa, acoes }: { multa: MultaDeTransito; acoes: Acoes }) {
  // `hoje` is passed as a function, so React calls it once, on mount. The field keeps that day
  // even if the drawer stays open past midnight, while the validation below asks for the current
  // day each time.
  const [indicadaEm, setIndicadaEm] = useState(hoje)
  // Only the first pending item is shown, and the missing driver comes first in that list. With no
  // driver and a date of tomorrow, the field therefore asks for the driver, and complains about
  // the date only once one is chosen.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    indicadaEm: pendenciasDaSituacaoDaMulta(multa, { situacao: 'indicada', indicadaEm }, hoje())[0],
  }))
  return (
    <div className="flex flex-wrap items-end gap-2">
      <CampoForm label="Indicação feita em" error={erros.indicadaEm}>
        <CampoData value={indicadaEm} aoMudar={setIndicadaEm} />
      </CampoForm>
      <Botao variante="secundario" disabled={acoes.gravando} onClick={() => cobrarErros() || acoes.indicar(indicadaEm)}>
        Marcar como indicada
      </Botao>
    </div>
  )
}

interface Props {
  multa: MultaDeTransito
  /**
   * When null, no company can be found for the car, and the paper is built without one.
   */
  veiculo: Veiculo | null
  ator: Ator | null
  aoCorrigir: () => void
  aoFechar: () => void
}

export function DetalheDaMulta({ multa, veiculo, ator, aoCorrigir, aoFechar }: Props) {
  const notify = useToast()
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  const dasEmpresas = useCollection('empresas')
  const { historia, carregando, esperando, erro } = useUsosPerto(multa.veiculoId, veiculo, multa.infracaoEm)
  const acoes = useAcoesDaMulta(multa, ator?.nome ?? '')
  const prazo = prazoDaIndicacao(multa, hoje())
  const { condutor, situacao } = multa
  const procurando = carregando || esperando
  // Only a driver found through a use is matched to one. A driver chosen by hand, or a use that is
  // not among those read, leaves this undefined and so gives no proof.
  const doCondutor = historia.usos.find(({ id }) => condutor?.origem === 'uso' && id === condutor.usoId)
  // Possession is checked again on each render instead of trusting the stored origin. For a use
  // from 08:00 to 12:00, moving the infraction from 10:00 to 14:00 makes this null: the warning
  // appears and the paper loses the use, though the driver stays stored.
  const prova = doCondutor && provaAPosse(doCondutor, historia, multa.infracaoEm, agoraEmISO()) ? doCondutor : null

  // Returns null instead of throwing, since a paper with blanks to fill in is still useful. A
  // failed read also raises a notice; a driver with no registered CNH gives null silently.
  async function lerCnh(): Promise<CnhDoCondutor | null> {
    if (!condutor?.uid) return null
    try {
      // De quem o disse no telefone do posto, o uso só tem a ficha, e a CNH é da conta.
      const [conta] = await lerUmaVez('usuarios', onde('funcionarioId', '==', condutor.uid))
      // If no account points to this employee record, the stored id is taken to be the account's
      // own.
      const uid = conta?.id ?? condutor.uid
      // Filtering by document id yields a list of at most one item, so a missing record arrives as
      // `undefined`.
      const [dados] = await lerUmaVez('frota_condutores', onde(idDoDocumento(), '==', uid))
      return dados ? lerCnhDoCondutor(dados, uid) : null
    } catch (falha) {
      const motivo =
        classeDoErro(falha) === 'permission-denied' ? 'seu papel não lê o cadastro de CNH' : motivoDoErro(falha)
      notify(
        `Não consegui ler a CNH de ${condutor.nome} (${motivo}): o papel sai com o espaço para preencher.`,
        'error',
      )
      return null
    }
  }

  // Sem os usos lidos, o papel diria que não há comprovante da posse. Quem não pode ler as empresas imprime sem elas.
  const leitura = estadoDasLeituras({ carregando: procurando, erro }, seTiverAcesso(dasEmpresas))
  // The callback captures `prova`, `veiculo` and the companies from the render, so it must run
  // only once those readings have settled.
  const montar = useDepoisDeLer(leitura, async (): Promise<Papel> => {
    const empresa = dasEmpresas.data.find(({ id }) => id === veiculo?.empresaId) ?? null
    // A missing company warns but does not stop the paper.
    if (!empresa)
      notify(
        'O carro não tem a empresa do grupo no cadastro (ou ela não está visível para você): o papel sai sem a razão social e o CNPJ.',
        'error',
      )
    const cnh = await lerCnh()
    // `prova` goes in, not `doCondutor`: a use that no longer covers the infraction must not be
    // printed as evidence.
    return papelDaIndicacao({ multa, veiculo, cnh, empresa, uso: prova, marca, emitidoEm: agoraEmISO() })
  })

  return (
    <Gaveta
      aberto
      titulo={`Multa ${multa.placa}`}
      subtitulo={`Auto ${multa.auto || 's/n'}${multa.orgao && ` · ${multa.orgao}`}`}
      aoFechar={aoFechar}
      rodape={
        <>
          <MenuDeAcoes
            rotulo="Mais"
            variante="fantasma"
            alinhar="esquerda"
            itens={[
              { id: 'corrigir', rotulo: 'Corrigir os dados', aoClicar: aoCorrigir },
              { id: 'assumir', rotulo: 'A empresa assume', aoClicar: () => acoes.comMotivo('nao-indicar') },
              { id: 'recurso', rotulo: 'Em recurso', aoClicar: () => acoes.semMotivo('recorrida') },
              { id: 'paga', rotulo: 'Paga', aoClicar: () => acoes.semMotivo('paga') },
              {
                id: 'cancelar',
                rotulo: 'Cancelar a multa',
                separado: true,
                // Cancelling, like assuming the fine, needs a written reason:
                // `pendenciasDaSituacaoDaMulta` rejects fewer than 10 characters after trimming.
                // Appeal and payment have no such demand.
                aoClicar: () => acoes.comMotivo('cancelada'),
              },
              ...(ator && temPapel(ator, 'Admin')
                ? [
                    {
                      id: 'apagar',
                      rotulo: 'Apagar',
                      perigo: true,
                      // Closes the drawer only if the deletion went through; otherwise the fine
                      // stays on screen.
                      aoClicar: async () => (await acoes.apagar()) && aoFechar(),
                    },
                  ]
                : []),
            ]}
          />
          <BotoesDoPapel
            oQue="a indicação"
            montar={montar}
            arquivo={nomeDoArquivoDaIndicacao(multa.placa, multa.auto)}
          />
        </>
      }
    >
      <div className="text-sm text-slate-700">
        <Aviso gravidade={GRAVIDADE[prazo.urgencia]}>
          {prazo.texto}
          {multa.indicadaEm &&
            `${situacao === 'indicada' ? '' : ' — condutor indicado'} em ${diaBr(multa.indicadaEm)}, por ${multa.indicadaPorNome}`}
          {multa.motivo && ` — ${multa.motivo}`}
        </Aviso>
        <p className="mt-3">
          Infração em <b className="font-medium text-slate-900">{dataHoraBr(multa.infracaoEm)}</b>
          {multa.local && `, ${multa.local}`}
          {multa.valorCentavos !== null && ` · ${formatarCentavos(multa.valorCentavos)}`}
          {multa.pontos !== null && ` · ${multa.pontos} pontos`}
        </p>
        {multa.enquadramento && <p className="mt-1">{multa.enquadramento}</p>}
        <BlocoDaJanela titulo="Quem dirigia">
          {erro ? (
            <Aviso gravidade="impede">{erro}</Aviso>
          ) : (
            <QuemDirigia multa={multa} historia={historia} provado={!!prova} procurando={procurando} acoes={acoes} />
          )}
        </BlocoDaJanela>
        {aindaSeIndica(multa) && (
          <BlocoDaJanela titulo="Indicação" apoio="Imprima, colha as assinaturas e entregue ao órgão autuador.">
            <Indicar multa={multa} acoes={acoes} />
          </BlocoDaJanela>
        )}
      </div>
    </Gaveta>
  )
}
