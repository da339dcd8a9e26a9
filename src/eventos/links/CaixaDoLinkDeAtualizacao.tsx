/*
 * Shows why a person's registration update link is stuck or close to it, and lets permitted users
 * release it. The outer component checks who is looking; the inner one asks the server for the
 * situation, turns it into sentences and draws nothing when there are none. Releasing asks for a
 * reason, calls the same server function with another action and replaces the situation with its
 * answer, so the box redraws from what the server returned.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { liberaOLinkDeAtualizacao, veOLinkDeAtualizacao } from './quemCuida'
import type { SituacaoDoLinkDeAtualizacao } from './tentativasDoLink'

/**
 * The import appears only as a type, so it is erased and the server module does not enter the
 * client bundle through this line.
 */
const linkDeAtualizacaoDoPrestador =
  noServidor<typeof import('./servidor/linkDeAtualizacaoDoPrestador.funcao')>('linkDeAtualizacaoDoPrestador')

interface Props {
  prestadorId: string
  nome: string
  temRosto: boolean
}

/**
 * The key remounts the box when the person changes, so one person's situation or error is not
 * shown under another's name.
 */
export function CaixaDoLinkDeAtualizacao(props: Props) {
  const { ator } = useAuth()
  return ator && veOLinkDeAtualizacao(ator) ? (
    <Caixa key={props.prestadorId} {...props} podeLiberar={liberaOLinkDeAtualizacao(ator)} />
  ) : null
}

/**
 * Falls back to senao when the error is null or its message is empty.
 */
const mensagemDe = (erro: unknown, senao: string) => (erro as Error | null)?.message || senao

/**
 * Gives zero, one or two sentences. An active face block takes the place of the plain count of
 * refusals, and no refusals yields false, filtered out at the end.
 */
function linhasDaSituacao(s: SituacaoDoLinkDeAtualizacao): string[] {
  const rosto = s.bloqueadoAte
    ? `Rosto recusado ${s.recusasDeRosto} vez(es) seguidas no link — fechado até ${dataHoraBr(s.bloqueadoAte)}.`
    : s.recusasDeRosto > 0 &&
      `Rosto recusado ${s.recusasDeRosto} vez(es) no link nos últimos 30 minutos (última às ${dataHoraBr(s.ultimaRecusaEm)}).`
  // The confirmation cap is tested first; otherwise the day's lock is put down to saves. With 5
  // confirmations against a cap of 5 the sentence reads "limite de 5 confirmações". The pair is
  // used only when travadoHoje is set.
  const [oQue, teto] =
    s.confirmacoesHoje >= s.tetoConfirmacoes ? ['confirmações', s.tetoConfirmacoes] : ['salvamentos', s.tetoSalvamentos]
  const dia = s.travadoHoje && `Chegou ao limite de ${teto} ${oQue} de hoje — o link só abre amanhã.`
  return [rosto, dia].filter(linha => linha !== false)
}

function Caixa({ prestadorId, nome, temRosto, podeLiberar }: Props & { podeLiberar: boolean }) {
  const [situacao, setSituacao] = useState<SituacaoDoLinkDeAtualizacao | null>(null)
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: falha => mensagemDe(falha, 'Não foi possível liberar.') })
  useEffect(() => {
    linkDeAtualizacaoDoPrestador({ acao: 'ver', prestadorId }).then(setSituacao, falha => {
      console.error('[Link de atualização] situação não carregou:', falha)
      setErro(mensagemDe(falha, 'Não foi possível ver a situação do link de atualização.'))
    })
  }, [prestadorId])

  // These early returns must stay below the hooks, whose order has to be the same on every render.
  // Only a failed load fills erro; failures while releasing go through gravar.
  if (erro) return <p className="text-sm text-slate-600">{erro}</p>
  // A person without CPF gets no lines, and so no box, whatever the counters say.
  const linhas = situacao && !situacao.semCpf ? linhasDaSituacao(situacao) : []
  if (!situacao || !linhas.length) return null
  // Either lock makes the notice severe and allows the button; refusals short of a lock only warn.
  const travado = !!situacao.bloqueadoAte || situacao.travadoHoje
  const liberar = () =>
    gravar(async () => {
      const motivo = await pedirTexto({
        titulo: `Liberar o link de atualização de ${nome}`,
        mensagem:
          'O contador de tentativas deste CPF volta a zero e a pessoa pode confirmar o rosto de novo agora. O rosto e o cadastro não mudam.\n\nSe o rosto foi recusado várias vezes, liberar não resolve: refaça o rosto da pessoa na ficha, com ela presente.',
        rotulo: 'Por que está liberando',
        placeholder: 'Ex.: conferi a pessoa na porta; ficou presa salvando o endereço',
        umaLinha: true,
        minimo: 3,
        maximo: 300,
        confirmar: 'Liberar',
      })
      // A null reason ends here, before any server call.
      if (motivo === null) return null
      // If the new situation yields no lines, the whole box disappears.
      setSituacao(await linkDeAtualizacaoDoPrestador({ acao: 'liberar', prestadorId, motivo }))
      return 'Link de atualização liberado.'
    })
  return (
    <Aviso
      gravidade={travado ? 'impede' : 'atencao'}
      acoes={
        travado &&
        podeLiberar && (
          <Botao variante="escritorio" disabled={gravando} onClick={() => void liberar()}>
            {gravando ? 'Liberando…' : 'Liberar'}
          </Botao>
        )
      }
    >
      <p className="font-medium">Link de atualização do cadastro</p>
      {linhas.map(linha => (
        <p key={linha}>{linha}</p>
      ))}
      {temRosto && situacao.recusasDeRosto > 0 && (
        <p>
          O cadastro existe. Rosto recusado quer dizer que a foto guardada não bate com a pessoa — refaça o rosto com
          ela presente. Na porta, o registro por CPF com foto continua valendo.
        </p>
      )}
      {situacao.liberadoEm && (
        <p>
          Última liberação: {situacao.liberadoPor || '—'}, às {dataHoraBr(situacao.liberadoEm)}.
        </p>
      )}
    </Aviso>
  )
}
