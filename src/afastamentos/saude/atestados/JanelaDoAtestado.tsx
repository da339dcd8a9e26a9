/*
 * Opens one certificate from the list, with its pending matters, related panels and the actions of
 * accepting, refusing, correcting, cancelling and printing a receipt. The list supplies a possibly
 * partial group, which is shown at once while all of the person's absences are read and grouped
 * again. Actions stay disabled until that full reading provides the days they work on. Refusing
 * and cancelling first ask for a reason, and writes go through the same saving hook, which also
 * blocks the writing buttons while it runs.
 */
import { onde } from '@nuvem/cliente/banco'
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { acidenteQueComecaEm } from '@/afastamentos/ausencias/acidentesDeTrabalho'
import { QuadroDaCat } from '@/afastamentos/ausencias/QuadroDaCat'
import { useLeSaude, useSaudeDaPessoa } from '@/afastamentos/ausencias/saudeDaAusencia'
import { useAcidentes } from '@/afastamentos/ausencias/useAcidentes'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import type { Funcionario } from '@/cadastro/tipos'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import {
  type AtestadoAberto,
  aceitarAtestado,
  cancelarAtestado,
  MINIMO_DO_MOTIVO,
  recusarAtestado,
} from './acoesDoAtestado'
import { DadosDoAtestado } from './DadosDoAtestado'
import {
  agruparAtestados,
  faltaQueContinua,
  type GrupoDeAtestado,
  HORAS_PARA_ENTREGAR,
  pendenciasDoAtestado,
} from './grupoDeAtestado'
import { JanelaCorrigirAtestado } from './JanelaCorrigirAtestado'
import { PainelDePadroesDoAtestado } from './PainelDePadroesDoAtestado'
import { PainelDoPostoDescoberto } from './PainelDoPostoDescoberto'
import { imprimirReciboDeEntrega } from './reciboDeEntrega'

const PERGUNTAS = {
  recusar: {
    titulo: 'Recusar o atestado?',
    mensagem: 'O ponto deixa de abonar esses dias. O atestado continua na lista, e pode ser aceito depois.',
    confirmar: 'Recusar',
  },
  cancelar: {
    titulo: 'Cancelar o atestado?',
    mensagem: 'Os dias saem do ponto, e o CID e o profissional são apagados. Não dá para desfazer.',
    confirmar: 'Cancelar atestado',
  },
}

/**
 * Both questions share the same limits and the same warning, since the reason ends up in the audit
 * trail. The callers treat a null answer as giving up.
 */
const pedirOMotivo = (acao: keyof typeof PERGUNTAS) =>
  pedirTexto({
    ...PERGUNTAS[acao],
    tom: 'perigo',
    rotulo: 'Motivo',
    cancelar: 'Voltar',
    minimo: MINIMO_DO_MOTIVO,
    maximo: 200,
    ajuda: 'Fica na trilha de auditoria: não escreva o diagnóstico.',
  })

interface Props {
  daLista: GrupoDeAtestado
  pessoas: ReadonlyMap<string, Funcionario>
  aoFechar: () => void
}

/** A lista só lê um período: as ações valem sobre os dias lidos aqui, que são todos. */
function useAtestadoAberto({ daLista, pessoas }: Props) {
  const { grupoId, funcionarioId } = daLista
  // Filtered by person and not by date, so a certificate that extends beyond the list's period
  // comes back with all its days.
  const ausencias = useOcorrencias(AUSENCIAS, onde('funcionarioId', '==', funcionarioId))
  const saude = useSaudeDaPessoa(funcionarioId)
  // Grouping the fresh records again and matching by group id finds the same certificate in its
  // complete form. It is undefined while the records have not arrived, or when the group no longer
  // exists.
  const inteiro = agruparAtestados(ausencias.data).find(atestado => atestado.grupoId === grupoId)
  const erro = ausencias.erro ?? saude.erro
  const lido = inteiro && !ausencias.carregando && !saude.carregando && !erro
  // Until everything is read, the list's version fills the window and the days are null, which is
  // the signal that keeps the actions disabled. The non-null assertion holds because the ids come
  // from grouping this very data.
  const aberto: AtestadoAberto = {
    atestado: lido ? inteiro : daLista,
    dias: lido ? inteiro.ids.map(id => ausencias.data.find(dia => dia.id === id)!) : null,
    quemPaga: pessoas.get(funcionarioId),
    leSaude: useLeSaude(),
    saude: saude.porGrupo.get(grupoId),
  }
  const acidentes = useAcidentes(ausencias.data, { funcionarioId })
  return { aberto, acidentes, erro, falta: faltaQueContinua(aberto.atestado, ausencias.data) }
}

export function JanelaDoAtestado(props: Props) {
  const { pessoas, aoFechar } = props
  const { aberto, acidentes, erro, falta } = useAtestadoAberto(props)
  const { atestado, dias, saude } = aberto
  const acidente = acidenteQueComecaEm(acidentes, atestado.grupoId)
  const pessoa = pessoas.get(atestado.funcionarioId)
  // The receipt carries the company of the month in which the certificate starts: one beginning on
  // 2024-03-28 uses 2024-03, even if the person has since been transferred.
  const empresa = useDoc('empresas', pessoa && empresaNoMes(pessoa, atestado.de.slice(0, 7)))
  const identidade = useIdentidadeVisual()
  const { ator } = useAuth()
  const notify = useToast()
  const { gravar, gravando } = useGravacao()
  const [corrigindo, setCorrigindo] = useState(false)
  const pode = (acao: string) => !!ator && atorPode(ator, acao)
  // Accepting or refusing takes both permissions; editing alone is enough only for corrections.
  const decide = pode('editar') && pode('escalaAprovarFalta')
  const autor = { uid: ator?.uid ?? '', nome: ator?.nome ?? '' }
  // Shared by the footer buttons, which can override it because later props win. The const
  // assertion keeps the variant as a literal type instead of a plain string.
  const acao = { variante: 'secundario', disabled: gravando || !dias } as const

  async function recusar() {
    const motivo = await pedirOMotivo('recusar')
    // The window remains open after a refusal, because the certificate still exists and can be
    // accepted later.
    if (motivo !== null) await gravar(() => recusarAtestado(aberto, autor, motivo), 'recusar o atestado')
  }
  async function cancelar() {
    const motivo = await pedirOMotivo('cancelar')
    // After a successful cancellation there is nothing left to show, so the window closes. Giving
    // up on the question or failing to save leaves it open.
    if (motivo !== null && (await gravar(() => cancelarAtestado(aberto, motivo), 'cancelar o atestado'))) aoFechar()
  }
  function imprimir() {
    // Printing reports a problem through its return value, which is shown as a toast; a falsy
    // value means there is nothing to report.
    const falha = imprimirReciboDeEntrega({
      atestado,
      pessoa,
      empresa: empresa.data ?? undefined,
      doAmbiente: marcaDaIdentidade(identidade),
      quemImprime: autor.nome,
    })
    if (falha) notify(falha, 'error')
  }

  // Which buttons appear depends on permission and status: a received certificate offers both
  // decisions, an accepted one only refusal, and a refused one only acceptance. The receipt
  // replaces the shared disabled rule, since it writes nothing and needs only the days and the
  // company's data, so it stays available during a save.
  const rodape = (
    <>
      {pode('excluir') && (
        <Botao {...acao} variante="fantasma" className="sm:mr-auto" onClick={cancelar}>
          Cancelar atestado
        </Botao>
      )}
      <Botao
        {...acao}
        disabled={!dias || empresa.carregando}
        icone={<Printer aria-hidden size={16} />}
        onClick={imprimir}
      >
        Recibo de entrega
      </Botao>
      {pode('editar') && (
        <Botao {...acao} onClick={() => setCorrigindo(true)}>
          Corrigir
        </Botao>
      )}
      {decide && atestado.situacao !== 'recusado' && (
        <Botao {...acao} onClick={recusar}>
          Recusar
        </Botao>
      )}
      {decide && atestado.situacao !== 'aceito' && (
        <Botao
          {...acao}
          variante="primario"
          onClick={() => gravar(() => aceitarAtestado(aberto, autor), 'aceitar o atestado')}
        >
          Aceitar
        </Botao>
      )}
    </>
  )
  return (
    <>
      <Janela
        open
        size="lg"
        title={pessoa?.nome || 'Colaborador'}
        subtitulo={atestado.rotulo}
        aoFechar={aoFechar}
        footer={rodape}
      >
        <div className="flex flex-col gap-3">
          {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o atestado')} />}
          <DadosDoAtestado atestado={atestado} saude={saude} />
          {pendenciasDoAtestado(atestado, HORAS_PARA_ENTREGAR, acidentes).map(({ chave, texto }) => (
            <Aviso key={chave}>{texto}</Aviso>
          ))}
          {falta && <Aviso>{falta}</Aviso>}
          {acidente && <QuadroDaCat acidente={acidente} podeEditar={pode('editar')} />}
          <PainelDePadroesDoAtestado atestado={atestado} />
          <PainelDoPostoDescoberto atestado={atestado} pessoas={pessoas} />
        </div>
      </Janela>
      {corrigindo && <JanelaCorrigirAtestado aberto={aberto} aoFechar={() => setCorrigindo(false)} />}
    </>
  )
}
