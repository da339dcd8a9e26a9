/*
 * Shows which vehicle documents have expired or are about to, as a card on the panel. The active
 * cars, the notice settings and the reading state come from useFrotaAtiva; due dates are worked
 * out per car, narrowed to document types, then flattened into one sorted list of notices. That
 * list decides between the all-clear card and the paged one, while the per-car grouping is kept to
 * count cars with a date missing.
 */
import { FileClock } from 'lucide-react'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { vencimentosDoVeiculo, vencimentosParaAvisar } from '@/frota/regras/frota'
import { tiposDeDocumentacaoDoCarro, type Veiculo } from '@/frota/tipos'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDeTudoCerto, LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { ABRIR_A_FROTA, MOTIVO_DA_FROTA, useFrotaAtiva } from './useFrotaAtiva'

const TITULO = 'Documento do carro vencendo'
/**
 * Widened to plain strings so that includes accepts a tipo that may fall outside this list.
 */
const DOCUMENTOS: readonly string[] = tiposDeDocumentacaoDoCarro
/**
 * Stands in for a missing day count, so those notices go to the end; two of them differ by 0 and
 * are then ordered by car name.
 */
const SEM_DIAS = Number.MAX_SAFE_INTEGER

const nomeDoCarro = ({ placa, modelo }: Veiculo): string => placa || modelo || 'carro sem placa'

export function CartaoDocumentacaoDoCarro() {
  const { hoje, empresaDoRecorte } = usePainel()
  const { carros, vencimentos, leitura } = useFrotaAtiva()
  // Keeps the documents grouped by car before any notice is picked, because the missing-date count
  // further down needs them too.
  const porCarro = carros.map(carro => ({
    carro,
    documentos: vencimentosDoVeiculo(carro.documentacao, carro.kmAtual, hoje, vencimentos).filter(({ tipo }) =>
      DOCUMENTOS.includes(tipo),
    ),
  }))
  // The id joins car and document type, since one car can give several rows and its own id would
  // repeat as a React key.
  const avisos = porCarro
    .flatMap(({ carro, documentos }) =>
      vencimentosParaAvisar(documentos).map(documento => ({
        ...documento,
        id: `${carro.id}-${documento.tipo}`,
        placa: nomeDoCarro(carro),
      })),
    )
    .sort((a, b) => (a.dias ?? SEM_DIAS) - (b.dias ?? SEM_DIAS) || compararTexto(a.placa, b.placa))
  // Called before the early returns because React needs hooks to run in the same order on every
  // render.
  const janela = useJanelaDaLista(avisos.length)
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<FileClock />} leitura={leitura} motivo={MOTIVO_DA_FROTA} />
  if (!carros.length)
    return (
      <MolduraDoCartao titulo={TITULO} icone={<FileClock />}>
        <MotivoDoCartao>
          {empresaDoRecorte ? 'Nenhum carro ativo desta empresa.' : 'Nenhum carro ativo cadastrado na frota.'}
        </MotivoDoCartao>
      </MolduraDoCartao>
    )
  // Counts cars, not documents: one car with two dates missing adds 1.
  const semData = porCarro.filter(({ documentos }) => documentos.some(({ situacao }) => situacao === 'sem-dado')).length
  const notaSemData = semData ? `${pluralizar(semData, 'carro', 'carros')} sem data cadastrada` : ''
  if (!avisos.length)
    return (
      <MolduraDoCartao
        titulo={TITULO}
        icone={<FileClock />}
        rodape={notaSemData || `${pluralizar(carros.length, 'carro ativo', 'carros ativos')} com as datas em dia`}
        atalho={ABRIR_A_FROTA}
      >
        <LinhaDeTudoCerto>Documentação da frota em dia</LinhaDeTudoCerto>
      </MolduraDoCartao>
    )
  // Expired notices are taken out of the total for the footer: with 5 notices and 2 expired, it
  // reports 2 expired and 3 falling due. A single expired one turns the whole card to the 'ruim'
  // tone.
  const vencidos = avisos.filter(({ situacao }) => situacao === 'vencido').length
  const jaVenceram = vencidos ? `${pluralizar(vencidos, 'vencido', 'vencidos')} e ` : ''
  return (
    <MolduraDoCartao
      titulo={`${TITULO} · ${avisos.length}`}
      icone={<FileClock />}
      tom={vencidos ? 'ruim' : 'atencao'}
      rodape={[
        `${jaVenceram}${avisos.length - vencidos} vencendo em ${vencimentos.dias} dias`,
        notaSemData,
        'licenciamento, IPVA e seguro · a antecedência vem da configuração da frota',
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={ABRIR_A_FROTA}
    >
      {avisos.slice(janela.inicio, janela.fim).map(({ id, placa, rotulo, texto, situacao }) => (
        <LinhaDoCartao key={id} tom={situacao === 'vencido' ? 'ruim' : 'atencao'}>
          <b>{placa}</b>
          <TextoApagado>
            {' '}
            · {rotulo} · {texto}
          </TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
