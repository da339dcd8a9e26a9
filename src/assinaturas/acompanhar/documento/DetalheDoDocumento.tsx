import { onde } from '@nuvem/cliente/banco'
import { ArrowLeft, BellRing, FileText } from 'lucide-react'
import { useMemo, useState } from 'react'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type ArquivoDoVisor, VisorDoDocumento } from '../../campos/VisorDoDocumento'
import { clienteDeAssinaturas } from '../../cliente'
import { estaNaLixeira, guardadoPorProcesso, guardasDaPessoa } from '../../envelope/guarda'
import { evidenciasDoHistorico, nomesNaHora } from '../../envelope/historico'
import {
  codigoParaLer,
  EM_ANDAMENTO,
  entregaOSistema,
  linkDaVerificacao,
  quemEstaNaVez,
  ROTULOS_DO_MODO,
  situacaoAtual,
  tituloDo,
} from '../../envelope/situacao'
import { SeloDaEtiqueta } from '../../organizar/SeloDaEtiqueta'
import { ChipDaSituacao } from '../../pecas/ChipDaSituacao'
import type { Envelope } from '../../tipos'
import { Fato } from '../Fato'
import { useQuemAge } from '../useQuemAge'
import { FaixaDaLixeira } from './FaixaDaLixeira'
import { JanelaAberta, type QualJanela } from './JanelaAberta'
import { LinhaDoHistorico } from './LinhaDoHistorico'
import { ListaDeEvidencias } from './ListaDeEvidencias'
import { PessoaDoDocumento } from './PessoaDoDocumento'
import { useAcoesDoDocumento } from './useAcoesDoDocumento'

/** O que ficou pronto vem antes do que se enviou. */
function arquivosDe(envelope: Envelope): ArquivoDoVisor[] {
  const { final, digital, documentos = [] } = envelope
  const nome = tituloDo(envelope)
  return [
    ...(final ? [{ chave: 'final', caminho: final.caminho, nome, rotulo: 'Documento final' }] : []),
    ...(digital ? [{ chave: 'digital', caminho: digital.caminho, nome, rotulo: 'Com certificado' }] : []),
    ...documentos.map(({ id, caminho, nome }) => ({ chave: id, caminho, nome, rotulo: nome })),
  ]
}

interface Props {
  envelope: Envelope
  aoVoltar: () => void
}

function Documento({ envelope, aoVoltar }: Props) {
  const { id, signatarios = [], lixeira, guardaJudicial, erroNaSelagem, codigoVerificacao, arquivadoEm } = envelope
  const agora = new Date(useAgora()).toISOString()
  const { uid, envia, ehAdmin } = useQuemAge()
  const acoes = useAcoesDoDocumento(id)
  const [janela, setJanela] = useState<QualJanela | null>(null)
  const [lendo, setLendo] = useState(false)
  const historico = useCollection('assinaturas_historico', onde('envelopeId', '==', id))
  const etiquetas = useCollection('assinaturas_etiquetas')
  const guardas = useCollection('assinaturas_guardas')

  const eventos = useMemo(() => historico.data.toSorted((a, b) => b.seq - a.seq), [historico.data])
  const nomes = nomesNaHora(eventos, signatarios)
  const situacao = situacaoAtual(envelope, agora)
  const naLixeira = estaNaLixeira(envelope)
  const emCurso = situacao === 'em_curso' && !naLixeira
  const naVez = new Set(quemEstaNaVez(envelope).map(pessoa => pessoa.id))
  const daParaLembrar =
    emCurso && signatarios.some(({ id, canalDoLink }) => naVez.has(id) && entregaOSistema(canalDoLink))
  const guardasLidas = !guardas.loading && !guardas.error
  const guardado = guardadoPorProcesso(envelope, guardas.data)
  const doDocumento = !!guardaJudicial?.ligadaEm

  function abrir(qual: QualJanela) {
    acoes.esquecerErro()
    setJanela(qual)
  }
  const simples = (chave: string, oQueSeFaz: string, acao: 'desarquivar' | 'selarDeNovo', feito: string) => () =>
    void acoes.agir(chave, oQueSeFaz, async () => {
      await clienteDeAssinaturas.agir(id, acao, {})
      return feito
    })
  const restaurar = () =>
    void acoes.agir('restaurar', 'restaurar da lixeira', async () => {
      const { mensagem } = await clienteDeAssinaturas.agir(id, 'restaurarDaLixeira', {})
      return mensagem ?? 'Documento restaurado da lixeira.'
    })

  const itens: (AcaoDoMenu | false)[] = [
    { id: 'duplicar', rotulo: 'Duplicar', aoClicar: () => void acoes.duplicarDocumento() },
    !naLixeira && { id: 'organizar', rotulo: 'Pasta e etiquetas', aoClicar: () => abrir({ qual: 'organizar' }) },
    !naLixeira &&
      EM_ANDAMENTO.has(situacao) && {
        id: 'observador',
        rotulo: 'Incluir observador',
        aoClicar: () => abrir({ qual: 'observador' }),
      },
    (ehAdmin || envelope.criadoPorUid === uid) && {
      id: 'dossie',
      rotulo: 'Baixar o dossiê',
      descricao: 'O documento, o histórico e as provas, num ZIP',
      aoClicar: () => void acoes.baixarDossie(),
    },
    !naLixeira &&
      (arquivadoEm
        ? {
            id: 'desarquivar',
            rotulo: 'Restaurar do arquivo',
            aoClicar: simples('desarquivar', 'restaurar do arquivo', 'desarquivar', 'O documento voltou à lista.'),
          }
        : { id: 'arquivar', rotulo: 'Arquivar', aoClicar: () => abrir({ qual: 'arquivar' }) }),
    ehAdmin && {
      id: 'guardar',
      rotulo: doDocumento ? 'Desligar a guarda judicial' : 'Guardar por processo judicial',
      aoClicar: () => abrir({ qual: 'guardar', ligar: !doDocumento }),
    },
    emCurso && { id: 'cancelar', rotulo: 'Cancelar', perigo: true, aoClicar: () => abrir({ qual: 'cancelar' }) },
    ehAdmin &&
      !naLixeira &&
      !guardado && { id: 'excluir', rotulo: 'Excluir', perigo: true, aoClicar: () => abrir({ qual: 'excluir' }) },
  ]
  const aVista = (envelope.etiquetas ?? []).flatMap(etiqueta => etiquetas.data.find(({ id }) => id === etiqueta) ?? [])

  return (
    <Pagina>
      <TituloDaPagina
        titulo={tituloDo(envelope)}
        subtitulo={
          <span className="flex flex-wrap items-center gap-1.5">
            <ChipDaSituacao situacao={situacao} />
            {arquivadoEm && <Selo>arquivado</Selo>}
            {guardado && <Selo tom="atencao">guardado por processo</Selo>}
            {aVista.map(etiqueta => (
              <SeloDaEtiqueta key={etiqueta.id} pequena etiqueta={etiqueta} />
            ))}
          </span>
        }
        acoes={
          <>
            <Botao variante="fantasma" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
              Documentos
            </Botao>
            {envia && daParaLembrar && (
              <Botao
                variante="secundario"
                icone={<BellRing aria-hidden size={16} />}
                disabled={!!acoes.ocupado}
                onClick={() => void acoes.lembrar()}
              >
                {acoes.ocupado === 'lembrar' ? 'Lembrando…' : 'Lembrar quem falta'}
              </Botao>
            )}
            {envia && (
              <MenuDeAcoes
                rotulo="Mais"
                rotuloAcessivel="Mais ações do documento"
                itens={itens.filter(item => item !== false)}
              />
            )}
            <Botao icone={<FileText aria-hidden size={16} />} onClick={() => setLendo(true)}>
              Ver o documento
            </Botao>
          </>
        }
      />
      {naLixeira && lixeira && (
        <FaixaDaLixeira
          lixeira={lixeira}
          agoraIso={agora}
          guardado={guardado}
          ehAdmin={ehAdmin}
          ocupado={acoes.ocupado === 'restaurar'}
          aoRestaurar={restaurar}
        />
      )}
      {acoes.erro && !janela && (
        <Aviso gravidade="impede" papel="alert">
          {acoes.erro}
        </Aviso>
      )}
      {situacao === 'selando' && erroNaSelagem && (
        <Aviso
          gravidade="impede"
          acoes={
            envia && (
              <Botao
                variante="secundario"
                disabled={!!acoes.ocupado}
                onClick={simples('selar', 'gerar o PDF final', 'selarDeNovo', 'O PDF final está sendo gerado.')}
              >
                Tentar de novo
              </Botao>
            )
          }
        >
          O PDF final não saiu: {erroNaSelagem}
        </Aviso>
      )}
      <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,1fr)_20rem]">
        <Cartao>
          <CartaoTitulo>Pessoas</CartaoTitulo>
          <ul className="-my-3 divide-y divide-slate-200">
            {signatarios.map(pessoa => {
              const guardada = guardasDaPessoa(pessoa, guardas.data).length > 0
              return (
                <PessoaDoDocumento
                  key={pessoa.id}
                  pessoa={pessoa}
                  naVez={naVez.has(pessoa.id)}
                  emCurso={emCurso}
                  guardada={guardada}
                  linkNovo={acoes.linkNovo}
                  ocupado={acoes.ocupado}
                  aoGerarLink={envia ? () => void acoes.gerarLinkNovo(pessoa) : undefined}
                  aoTrocar={envia ? () => abrir({ qual: 'trocar', pessoa }) : undefined}
                  aoGuardar={
                    ehAdmin && guardasLidas ? () => abrir({ qual: 'guardar', ligar: !guardada, pessoa }) : undefined
                  }
                />
              )
            })}
          </ul>
        </Cartao>
        <Cartao>
          <dl className="flex flex-col gap-3 text-sm">
            <Fato rotulo="Enviado">
              {dataHoraBr(envelope.criadoEm)}
              {envelope.criadoPorNome && ` por ${envelope.criadoPorNome}`}
            </Fato>
            <Fato rotulo="Prazo">{diaBr(envelope.prazoEm) || '—'}</Fato>
            {envelope.concluidoEm && <Fato rotulo="Concluído">{dataHoraBr(envelope.concluidoEm)}</Fato>}
            {envelope.canceladoEm && (
              <Fato rotulo="Cancelado">
                {dataHoraBr(envelope.canceladoEm)}
                {envelope.motivoDoCancelamento && ` — ${envelope.motivoDoCancelamento}`}
              </Fato>
            )}
            <Fato rotulo="Tipo">{ROTULOS_DO_MODO[envelope.modo ?? 'assinatura']}</Fato>
            <Fato rotulo="Pasta">{envelope.pasta || '—'}</Fato>
            {doDocumento && (
              <Fato rotulo="Guarda por processo">
                {guardaJudicial.motivo} ({dataHoraBr(guardaJudicial.ligadaEm)}, {guardaJudicial.porNome})
              </Fato>
            )}
            {codigoVerificacao && (
              <Fato rotulo="Código de verificação">
                <LinkDeRota to={linkDaVerificacao(codigoVerificacao)} target="_blank">
                  {codigoParaLer(codigoVerificacao)}
                </LinkDeRota>
              </Fato>
            )}
          </dl>
        </Cartao>
      </div>
      <Cartao>
        <CartaoTitulo>Evidências</CartaoTitulo>
        <ListaDeEvidencias
          evidencias={evidenciasDoHistorico(eventos)}
          signatarios={signatarios}
          nomesNaHora={nomes}
          carregando={historico.loading}
          erro={historico.error}
        />
      </Cartao>
      {!historico.error && !historico.loading && (
        <Cartao>
          <CartaoTitulo>Histórico</CartaoTitulo>
          <ul className="-my-2.5 divide-y divide-slate-100">
            {eventos.map(ev => (
              <LinhaDoHistorico key={ev.seq} ev={ev} signatarios={signatarios} nomeNaHora={nomes.get(ev.seq)} />
            ))}
          </ul>
        </Cartao>
      )}
      {janela && (
        <JanelaAberta
          janela={janela}
          envelope={envelope}
          acoes={acoes}
          agora={agora}
          aoFechar={() => setJanela(null)}
        />
      )}
      {lendo && <VisorDoDocumento arquivos={arquivosDe(envelope)} aoFechar={() => setLendo(false)} />}
    </Pagina>
  )
}

export function DetalheDoDocumento({ id, aoVoltar }: { id: string; aoVoltar: () => void }) {
  const { data: envelope, loading, error } = useDoc('assinaturas', id)
  if (envelope) return <Documento envelope={envelope} aoVoltar={aoVoltar} />
  return (
    <Pagina>
      {loading ? (
        <Esqueleto linhas={5} altura="h-16" />
      ) : (
        <Vazio
          titulo={error ? mensagemDeErro(error, 'ler o documento') : 'Este documento não existe mais.'}
          acao={
            <Botao variante="secundario" onClick={aoVoltar}>
              Voltar aos documentos
            </Botao>
          }
        />
      )}
    </Pagina>
  )
}
