/*
 * Shows the state of outgoing messages at a glance: account warnings, a per-area count of recent
 * sends and the master e-mail switch. The counts are worked out on the client from the history
 * rows, while account state comes from the central object passed in. Buttons do not navigate by
 * themselves; they call back to the parent, which changes tab and applies the filter.
 */
import { areasDeComunicacao } from '@/data/salas/aviso'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import type { SituacaoDoEnvio } from '../historico/linhasDoHistorico'
import { useHistoricoDeEnvios } from '../historico/useHistoricoDeEnvios'
import { ligarEnvio } from './ajustesDaCentral'
import { rotuloDaPrincipal } from './nomesDosRemetentes'
import type { CentralDeComunicacao } from './useConfigDaComunicacao'

/**
 * Used both for the history query and for the sentence above the table, which keeps the text true
 * to the data.
 */
const DIAS = 7

interface Props {
  central: CentralDeComunicacao
  /**
   * Blank values for area and situacao ask for the unfiltered history, as the general history
   * button does.
   */
  aoVerHistorico: (filtro: { area: string; situacao: SituacaoDoEnvio | '' }) => void
  aoVerAvisos: (area: string) => void
  aoVerRemetentes: () => void
}

/**
 * One table row, built for each known area even when nothing was sent, so a quiet area shows zero
 * instead of vanishing.
 */
interface LinhaDaArea {
  id: string
  nome: string
  enviados: number
  falhas: number
}

export function AbaDaVisao({ central, aoVerHistorico, aoVerAvisos, aoVerRemetentes }: Props) {
  const { ator } = useAuth()
  const { envioDesligado, principalConectada, email, remetentes, cfg } = central
  const { linhas, carregando, erro } = useHistoricoDeEnvios(DIAS, 'todas')
  const { gravar, gravando } = useGravacao()
  // Counts the accounts whose recorded state is 'erro'. The warning is shown from one upwards and
  // words the number in singular or plural.
  const comErro = Object.entries(cfg.saude).filter(([, { situacao }]) => situacao === 'erro').length
  // Rows are matched to an area by id and then counted by outcome. With five rows in an area,
  // three 'ok', one 'falha' and one in another state, the result is enviados 3 and falhas 1: the
  // fifth is in neither column, so the two need not add up to the total.
  const areas = areasDeComunicacao.map(({ id, nome }): LinhaDaArea => {
    const dela = linhas.filter(({ area }) => area === id)
    const quantos = (qual: SituacaoDoEnvio) => dela.filter(({ situacao }) => situacao === qual).length
    return { id, nome, enviados: quantos('ok'), falhas: quantos('falha') }
  })
  const colunas: Coluna<LinhaDaArea>[] = [
    {
      key: 'area',
      header: 'Área',
      // The area name is a shortcut to the notices of that area, passing the id and not the
      // displayed name.
      render: ({ id, nome }) => (
        <Botao
          variante="fantasma"
          className="-ml-3.5"
          title={`Ver os avisos de ${nome}`}
          onClick={() => aoVerAvisos(id)}
        >
          {nome}
        </Botao>
      ),
    },
    { key: 'enviados', header: 'Enviados', align: 'right', accessor: ({ enviados }) => enviados, sortable: true },
    {
      key: 'falhas',
      header: 'Falhas',
      align: 'right',
      sortable: true,
      // The accessor supplies the plain number, while render below draws a badge from it.
      accessor: ({ falhas }) => falhas,
      // Zero is falsy, so an area without failures gets a dash and no button. With 2 failures the
      // badge reads "2 falhas" and opens the history already narrowed to this area and to
      // failures.
      render: ({ id, falhas }) =>
        falhas ? (
          <Botao
            variante="fantasma"
            className="-mr-3.5 max-w-none!"
            onClick={() => aoVerHistorico({ area: id, situacao: 'falha' })}
          >
            <Selo tom="grave">{pluralizar(falhas, 'falha', 'falhas')}</Selo>
          </Botao>
        ) : (
          '—'
        ),
    },
  ]

  // The error is tested before the loading flag, so a failed read shows its message and not an
  // endless skeleton. The warnings and the e-mail switch sit outside that choice and remain on
  // screen whatever the history does. The switch shows the opposite of envioDesligado, and
  // ligarEnvio receives the positive value along with the e-mail of the person who changed it.
  return (
    <>
      {!principalConectada && (
        <Aviso
          acoes={
            <Botao variante="secundario" onClick={aoVerRemetentes}>
              Conectar
            </Botao>
          }
        >
          A conta principal de e-mail ainda não está conectada.
        </Aviso>
      )}
      {comErro > 0 && (
        <Aviso
          gravidade="impede"
          acoes={
            <Botao variante="secundario" onClick={aoVerRemetentes}>
              Ver remetentes
            </Botao>
          }
        >
          {`${pluralizar(comErro, 'conta de e-mail falhou', 'contas de e-mail falharam')} no último envio.`}
        </Aviso>
      )}
      <SecaoDaPagina>
        <CabecalhoDoCartao
          apoio={`O que saiu nos últimos ${DIAS} dias, por e-mail e WhatsApp.`}
          acoes={
            <Botao variante="secundario" onClick={() => aoVerHistorico({ area: '', situacao: '' })}>
              Ver o histórico
            </Botao>
          }
        >
          Envios por área
        </CabecalhoDoCartao>
        {erro ? (
          <Aviso gravidade="impede">{erro}</Aviso>
        ) : carregando ? (
          <Esqueleto />
        ) : (
          <DataTable columns={colunas} data={areas} getRowId={({ id }) => id} />
        )}
      </SecaoDaPagina>
      <SecaoDaPagina>
        <CabecalhoDoCartao
          apoio={[
            principalConectada && rotuloDaPrincipal(email),
            remetentes.length > 0 && pluralizar(remetentes.length, 'remetente de área', 'remetentes de áreas'),
          ]
            .filter(Boolean)
            .join(' · ')}
        >
          E-mail
        </CabecalhoDoCartao>
        <LinhaDeMarcar
          checked={!envioDesligado}
          disabled={gravando}
          detalhe="Desligado, só saem os avisos obrigatórios."
          aoMudar={ligado => gravar(() => ligarEnvio(ligado, ator?.email), 'gravar')}
        >
          Enviar e-mails
        </LinhaDeMarcar>
      </SecaoDaPagina>
    </>
  )
}
