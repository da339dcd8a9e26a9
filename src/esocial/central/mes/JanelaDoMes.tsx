import type { ConferenciaComOGoverno } from '@/cadastro/esocial/competencia'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { avisoDoS1000 } from '../../mes/situacaoDoS1000'
import { linhasDasDiferencas, resumoDaConferencia } from '../../mes/textosDaConferencia'
import { LinkDeCorrecao } from '../LinkDeCorrecao'
import { LinhaDeAviso, ListaDeEventos } from '../pecas'
import { ChipDoPrazo } from '../prazo'
import type { PropsDaAba } from '../useCentral'
import { ESTADOS_DO_MES } from './estados'
import { useVistaDoMes } from './useVistaDoMes'

type Mes = ReturnType<typeof useVistaDoMes>

const CITADOS = 10

const citar = (pessoas: readonly { nome: string }[]) =>
  pessoas
    .slice(0, CITADOS)
    .map(({ nome }) => nome)
    .join(', ') + (pessoas.length > CITADOS ? ` e mais ${pessoas.length - CITADOS}` : '')

const Remuneracoes = ({ cobertura }: Pick<Mes['vista'], 'cobertura'>) =>
  cobertura && (
    <BlocoDaJanela titulo="Remunerações (S-1200)">
      <p>
        De {cobertura.previstos} na folha fechada: {cobertura.gerados} geradas, {cobertura.enviados} enviadas,{' '}
        {cobertura.aceitos} aceitas.
      </p>
      {cobertura.recusados.length > 0 && <p className="text-red-700">Recusadas: {citar(cobertura.recusados)}.</p>}
      {cobertura.semEvento.length > 0 && <p>Sem evento: {citar(cobertura.semEvento)}.</p>}
    </BlocoDaJanela>
  )

const Conferencia = ({ conferencia }: { conferencia: ConferenciaComOGoverno }) => (
  <BlocoDaJanela titulo="A folha contra os totais do governo">
    <p>Por pessoa: {resumoDaConferencia(conferencia, 'pessoa')}</p>
    <p>Da empresa: {resumoDaConferencia(conferencia, 'empresa')}</p>
    <ul className="mt-2 max-h-64 space-y-1 overflow-y-auto">
      {linhasDasDiferencas(conferencia).map(({ id, texto, atalho }) => (
        <li key={id} className="text-red-700">
          {texto} {atalho && <LinkDeCorrecao atalho={atalho}>Abrir a ficha</LinkDeCorrecao>}
        </li>
      ))}
    </ul>
  </BlocoDaJanela>
)

function Detalhe({ central, mes: { vista, eventosDoMes } }: PropsDaAba & { mes: Mes }) {
  const { estado, conferencia, movimento, prazos, vaiPor } = vista
  const aviso = vaiPor ? `Este mês vai ao governo pelo ${vaiPor}.` : avisoDoS1000(vista)?.texto
  const doMovimento = new Set(movimento.grupos.flatMap(({ itens }) => itens.map(({ id }) => id)))
  const fechamentos = eventosDoMes.filter(e => e.codigo === 'S-1299' || e.codigo === 'S-1298')
  return (
    <div className="text-sm text-slate-700">
      <BlocoDaJanela titulo={ESTADOS_DO_MES[estado.estado].rotulo}>
        {estado.motivos.map(motivo => (
          <p key={motivo}>{comInicialMaiuscula(motivo)}.</p>
        ))}
        {aviso && <Aviso className="mt-2">{aviso}</Aviso>}
        <ListaDeEventos eventos={fechamentos} aoAbrir={central.abrirEvento} />
      </BlocoDaJanela>
      {prazos.length > 0 && (
        <BlocoDaJanela titulo="Admissões e desligamentos que o governo ainda não tem">
          {prazos.map(({ funcionarioId, codigo, nome, texto, dias }) => (
            <LinhaDeAviso
              key={codigo + funcionarioId}
              marca="prazo"
              gravidade={dias !== null && dias <= 0 ? 'atencao' : 'neutro'}
              titulo={nome}
              detalhe={comInicialMaiuscula(texto)}
            />
          ))}
        </BlocoDaJanela>
      )}
      <Remuneracoes cobertura={vista.cobertura} />
      {conferencia && <Conferencia conferencia={conferencia} />}
      {doMovimento.size > 0 && (
        <BlocoDaJanela titulo="Movimento de pessoal">
          <ListaDeEventos
            eventos={eventosDoMes.filter(({ id }) => doMovimento.has(id))}
            aoAbrir={central.abrirEvento}
            prazo={evento => <ChipDoPrazo evento={evento} />}
          />
        </BlocoDaJanela>
      )}
    </div>
  )
}

export function JanelaDoMes({ central, aoFechar }: PropsDaAba & { aoFechar: () => void }) {
  const { empresa, competencia, ambiente } = central
  const mes = useVistaDoMes(empresa, competencia, ambiente)
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={comInicialMaiuscula(competenciaPorExtenso(competencia))}
      subtitulo={empresa.nome}
      footer={
        <LinkDeRota to={`/app/fechamento-folha?mes=${competencia}&aba=governo&empresa=${empresa.id}`}>
          Gerar, fechar e ver as guias no Fechamento da Folha
        </LinkDeRota>
      }
    >
      {mes.erro && <ErroComTentar mensagem="Não foi possível ler os eventos e as pessoas do mês." />}
      {!mes.erro && (mes.carregando ? <Esqueleto linhas={5} /> : <Detalhe central={central} mes={mes} />)}
    </Janela>
  )
}
