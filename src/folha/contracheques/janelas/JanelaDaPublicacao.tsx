/*
 * Prepares the publication of a month's payslips, shows what would be published and what stays
 * out, and publishes on confirmation. usePublicacaoPreparada waits for the readings, builds the
 * plan and ties it to the closed payrolls it was built from. JanelaDoPlano receives a plan or an
 * error, whoever prepared it, and handles the publishing, the progress and the closing. Nothing is
 * published until the main button is clicked, and that button exists just when the plan has
 * something to publish.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { competenciaPorExtenso, quantidadeComNome } from '@/data/calendario/textos'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Valores } from '@/data/ui/pagina/Valores'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { LinhaDaPrevia } from '../../previa/lista/linhasDaPrevia'
import type { Previa } from '../../previa/tipos'
import {
  type PublicacaoPreparada,
  prepararPublicacaoDosContracheques,
  publicarContracheques,
} from '../publicarContracheques'
import { useContrachequesDaPrevia } from '../useContrachequesDaPrevia'
import { useFichasDeQuemMudou } from '../useFichasDeQuemMudou'

export const NADA_NOVO = 'Nada novo para publicar: todos já estavam iguais.'

/**
 * Added to the final message when fewer documents were published than the plan held.
 */
const JA_TINHAM_MUDADO =
  'Os outros ficaram como estão: alguém os publicou, ou a pessoa os abriu, depois de esta janela se preparar.'

function Contagem({ plano }: { plano: PublicacaoPreparada }) {
  // These counts overlap: publicar includes mudaram and atualizados, and iguais includes
  // soIdentificacao. The subtractions below keep a person from being counted in two rows: 12 to
  // publish with 3 changed and 2 updated leaves 7 new.
  const { publicar, mudaram, atualizados, iguais, soIdentificacao, semFechar, doFechamento, naoFecham } = plano
  const linhas: [string, number][] = [
    ['Novos', publicar.length - mudaram - atualizados],
    ['Com valores diferentes dos já publicados', mudaram],
    ['Só com a identificação atualizada (ninguém abriu ainda)', atualizados],
    ['Já publicados, iguais', iguais - soIdentificacao],
    ['Já abertos, com os mesmos valores: ficam como estão', soIdentificacao],
    ['De fora: o mês ainda não foi fechado', semFechar],
    ['De fora: já recebeu o do fechamento do sistema', doFechamento],
    ['De fora: a conta não fecha', naoFecham.length],
  ]
  return (
    <Valores linhas={linhas.map(([rotulo, quantos]) => [rotulo, quantos > 0 && quantos.toLocaleString('pt-BR')])} />
  )
}

function Ressalvas({
  plano: { publicar, iguais, total, semFechar, comCienciaPerdida, naoFecham },
}: {
  plano: PublicacaoPreparada
}) {
  // The nothing-new notice requires all of the total to be equal. With 8 equal out of 10 and 2 in
  // an unclosed month it stays hidden, and the notice about closing the month appears instead.
  return (
    <>
      {!publicar.length && iguais === total && <Aviso gravidade="certo">{NADA_NOVO}</Aviso>}
      {semFechar > 0 && <Aviso gravidade="info">Só se publica o que foi pago: feche o mês e publique de novo.</Aviso>}
      {comCienciaPerdida > 0 && (
        <Aviso>
          {quantidadeComNome(comCienciaPerdida, 'pessoa já tinha dado', 'pessoas já tinham dado')} ciência da versão
          anterior. A ciência será pedida de novo, e a que deram fica guardada com o papel.
        </Aviso>
      )}
      <ListaDeAvisos aVista={3}>
        {naoFecham.map(({ id, nome, motivos }) => (
          <Aviso key={id} gravidade="impede">
            <b>{nome}</b>: {motivos.join(' ')}
          </Aviso>
        ))}
      </ListaDeAvisos>
    </>
  )
}

interface Props {
  previa: Previa
  linhas: readonly LinhaDaPrevia[]
  aoFechar: () => void
}

/** Prepara assim que a conta e as rubricas estão lidas, e de novo se alguém fecha ou reabre o mês com a janela aberta. */
function usePublicacaoPreparada({ previa, linhas }: Props) {
  const { contracheques, erro: dasRubricas } = useContrachequesDaPrevia(previa)
  const { fechadasDoMes, registros } = previa.contexto
  // No payment is given while the preview is loading, since its month is not settled yet.
  const deFora = useFichasDeQuemMudou({
    pagamento: previa.carregando ? null : { competencia: previa.competencia },
    folhas: fechadasDoMes,
    fichas: registros.funcionarios,
  })
  // The de field records which fechadasDoMes the result belongs to; a plan and a failure are both
  // stored this way.
  const [feita, setFeita] = useState<{ de: unknown; plano?: PublicacaoPreparada; erro?: unknown }>()
  // A preview limited to one company must not publish for people of another; without that filter,
  // all the records found go in.
  const daEmpresa = deFora.fichas.filter(({ empresaId }) => !previa.empresaId || empresaId === previa.empresaId)
  // Reads the latest rows and records without making them effect dependencies, so a change in them
  // alone does not prepare again. The assertion holds because falta requires contracheques. Being
  // async, it also turns an error thrown while gathering the items into a rejection.
  const preparar = useEffectEvent(async () =>
    prepararPublicacaoDosContracheques(contracheques!.itensAPublicar(linhas, daEmpresa)),
  )
  // Compared by identity: once the month's closings are a different object, the old plan vanishes
  // in that same render, before the new one is ready.
  const atual = feita?.de === fechadasDoMes ? feita : undefined
  // A stored result, even a failed one, makes this false, which prevents an endless loop of
  // attempts. A failure is retried when fechadasDoMes changes.
  const falta = !atual && !!contracheques && !previa.carregando && !previa.erro && !deFora.carregando && !deFora.erro
  // If the closings change midway, a late answer carries the old de and is not shown. Should it
  // overwrite a newer result, falta turns true again and the plan is rebuilt.
  useEffect(() => {
    if (!falta) return
    preparar().then(
      plano => setFeita({ de: fechadasDoMes, plano }),
      erro => setFeita({ de: fechadasDoMes, erro }),
    )
  }, [falta, fechadasDoMes])
  // The preview's own error is already text and comes first; the others go through mensagemDeErro.
  const falha = dasRubricas ?? deFora.erro ?? atual?.erro
  const erro = previa.erro ?? (falha ? mensagemDeErro(falha) : null)
  // An error hides a plan that was already prepared, which also removes the publish button.
  return { plano: erro ? undefined : atual?.plano, erro }
}

interface PropsDoPlano {
  /**
   * Neither plan nor error means it is still being prepared, and the window shows the placeholder.
   */
  plano?: PublicacaoPreparada
  erro?: string | null
  quando: string
  empresas: Previa['empresas']
  aoPublicar?: () => void
  aoFechar: () => void
}

export function JanelaDoPlano({ plano, erro, quando, empresas, aoPublicar, aoFechar }: PropsDoPlano) {
  const notify = useToast()
  const { ator } = useAuth()
  const { andamento, rodar } = useTrabalhoLongo()
  // Zero while preparing, on error and when nothing is new; in these cases the footer offers
  // Fechar in place of the publish button.
  const quantos = plano?.publicar.length ?? 0

  async function publicar() {
    if (!plano) return
    try {
      // The result is how many were really published, which may be below the plan: 10 out of 12
      // adds the sentence about the others. A run that returns nothing counts as zero.
      const feitos =
        (await rodar(({ aoAvancar }) => publicarContracheques(plano, ator?.nome, empresas, aoAvancar))) ?? 0
      const publicados = `${quantidadeComNome(feitos, 'documento publicado', 'documentos publicados')} no app e no portal.`
      notify(feitos < quantos ? `${publicados} ${JA_TINHAM_MUDADO}` : publicados)
      // Called just after success, whereas aoFechar below runs in both outcomes.
      aoPublicar?.()
    } catch (falha) {
      notify(mensagemDeErro(falha, 'publicar'), 'error')
    }
    // Depois de uma falha este plano já não vale: parte dele pode ter ido.
    aoFechar()
  }

  const titulo = `Publicar os contracheques de ${quando}`
  return (
    <Janela
      open
      salvando={!!andamento}
      aoFechar={aoFechar}
      title={titulo}
      footer={!quantos && <BotaoCancelar>Fechar</BotaoCancelar>}
      principal={
        quantos > 0 && {
          rotulo: `Publicar ${quantidadeComNome(quantos, 'contracheque', 'contracheques')}`,
          fazendo: 'Publicando…',
          gravando: !!andamento,
          aoClicar: publicar,
        }
      }
    >
      <div className="space-y-3">
        <p className="text-sm text-slate-600">Cada pessoa vê só o seu, no aplicativo e no Portal do Colaborador.</p>
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            Não foi possível preparar a publicação: {erro}
          </Aviso>
        )}
        {!plano && !erro && <Esqueleto linhas={2} />}
        {plano && <Contagem plano={plano} />}
        {plano && <Ressalvas plano={plano} />}
        <BarraDeAndamento rotulo="Publicando" andamento={andamento} />
      </div>
    </Janela>
  )
}

export function JanelaDaPublicacao(props: Props) {
  const { competencia, empresas } = props.previa
  const quando = competenciaPorExtenso(competencia)
  return (
    <JanelaDoPlano {...usePublicacaoPreparada(props)} quando={quando} empresas={empresas} aoFechar={props.aoFechar} />
  )
}
