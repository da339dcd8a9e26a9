import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useLeitura } from '@/data/leituras/useLeitura'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { RemessaDeEvento } from '../tiposDaNoite'
import { acaoDaRemessa, fraseDaRemessa, oQueAvisar } from './agirNaRemessa'
import type { AcaoDoReparo } from './conciliar'
import {
  contagemDaRemessa,
  diariasDe,
  type EstadoDoPix,
  estadoDoPix,
  fraseDaContagem,
  nomeDaRemessa,
  pixDaRemessa,
  valorPagoDaDiaria,
} from './estadoDasDiarias'
import { lerDiariasDaRemessa } from './lerDiariasDaRemessa'

const ESTADOS: Readonly<Record<EstadoDoPix, { nome: string; tom: Tom }>> = {
  pago_apos_devolver: { nome: 'pago depois de devolvido', tom: 'grave' },
  recusado_devolvido: { nome: 'recusado, de volta à fila', tom: 'atencao' },
  devolvida: { nome: 'devolvido à fila', tom: 'atencao' },
  pago: { nome: 'pago pelo banco', tom: 'ok' },
  pago_manual: { nome: 'pago, baixa à mão', tom: 'ok' },
  recusado: { nome: 'recusado', tom: 'grave' },
  aguardando: { nome: 'aguardando o banco', tom: 'aCaminho' },
  sem_resposta: { nome: 'sem resposta', tom: 'neutro' },
}

const REPAROS = {
  devolver: {
    titulo: (n: number) => `Devolver ${n} Pix à fila de pagamento?`,
    resumo:
      'Se o banco ainda for pagar este Pix, devolver gera pagamento em dobro — confira no banco antes (situação "não efetuado"). Pix com mais de uma diária devolve todas elas.',
    exemplo: 'Ex.: Itaú — não efetuado, erro interno na API (DICT)',
    oQueSeFazia: 'devolver as diárias à fila',
  },
  marcar_paga: {
    titulo: (n: number) => `Marcar ${n} Pix como pago(s)?`,
    resumo:
      'Use só quando o extrato mostra o Pix PAGO. A diária fica como "paga pelo extrato" (não confirmada pelo banco).',
    exemplo: 'Ex.: extrato do Itaú de 27/10 mostra pago',
    oQueSeFazia: 'marcar as diárias como pagas',
  },
  voltou: {
    titulo: (n: number) => `O dinheiro de ${n} Pix voltou?`,
    resumo:
      'Use só quando o extrato mostra que o dinheiro voltou para a conta, ou que o Pix nunca saiu. As diárias voltam à fila, para se pagarem outra vez. Se já não se devem, corrija-as depois para R$ 0,00.',
    exemplo: 'Ex.: devolvido pelo banco em 04/01, conta encerrada',
    oQueSeFazia: 'devolver as diárias à fila',
  },
} as const satisfies Record<AcaoDoReparo, unknown>

const curto = (motivo: string): string | null =>
  motivo.trim().length < 5 ? 'Escreva o motivo (o que o banco ou o extrato mostra) — fica gravado na diária.' : null

interface LinhaDoPix {
  etiqueta: string
  nome: string
  diarias: string
  valorCentavos: number
  estado: EstadoDoPix
  apoio: string
}

interface Props {
  remessa: RemessaDeEvento
  /** Só o administrador repara. */
  repara: boolean
  aoFechar: () => void
}

export function PixDaRemessa({ remessa, repara, aoFechar }: Props) {
  const notify = useToast()
  const { ids: marcados, marca, definir } = useMarcados()
  const [reparo, setReparo] = useState<AcaoDoReparo | null>(null)
  // Uma gravação na remessa mexe nas diárias dela.
  const { atual, anterior } = useLeitura(JSON.stringify([remessa.id, remessa.status, remessa.conciliacao]), () =>
    lerDiariasDaRemessa(remessa),
  )
  const lidas = (atual ?? anterior)?.valor
  const presencas = mapaPorId(lidas ?? [])
  const linhas = [...pixDaRemessa(remessa)].map(([etiqueta, ids]): LinhaDoPix => {
    const diarias = diariasDe(ids, presencas)
    const entrada = remessa.conciliacao?.[etiqueta]
    const { reparo: feito } = entrada ?? {}
    return {
      etiqueta,
      nome: diarias[0]?.prestadorNome || entrada?.nome || etiqueta,
      diarias: diarias.map(({ data, localNome }) => `${diaBr(data)} ${localNome}`).join(' · '),
      valorCentavos: diarias.reduce((soma, diaria) => soma + valorPagoDaDiaria(remessa, diaria), 0),
      estado: estadoDoPix(entrada, diarias),
      apoio: [entrada?.motivo, feito && !feito.automatico && `${feito.porNome}: ${feito.motivo}`]
        .filter(Boolean)
        .join(' · '),
    }
  })
  const escolhidos = linhas.filter(({ etiqueta }) => marcados.has(etiqueta)).map(({ etiqueta }) => etiqueta)
  // Da cancelada, só o que o banco pagou assim mesmo.
  const algumPago = Object.values(remessa.conciliacao ?? {}).some(({ situacao }) => situacao === 'pago')
  const podeReparar = repara && (remessa.status !== 'cancelada' || algumPago)

  async function reparar(motivo: string) {
    const feito = await acaoDaRemessa({
      acao: 'reparar',
      remessaId: remessa.id,
      reparo: reparo!,
      etiquetas: escolhidos,
      motivo,
    })
    for (const texto of oQueAvisar(feito)) notify(texto, 'error')
    definir([])
    return feito.frase
  }

  const colunas: Coluna<LinhaDoPix>[] = [
    {
      key: 'nome',
      header: 'Quem recebe',
      sortable: true,
      accessor: ({ nome }) => nome,
      render: ({ etiqueta, nome, diarias }) =>
        podeReparar ? (
          <LinhaDeMarcar {...marca(etiqueta)} detalhe={diarias}>
            {nome}
          </LinhaDeMarcar>
        ) : (
          <ComApoio apoio={[diarias]}>{nome}</ComApoio>
        ),
    },
    {
      key: 'estado',
      header: 'No banco',
      sortable: true,
      accessor: ({ estado }) => ESTADOS[estado].nome,
      render: ({ estado, apoio }) => (
        <ComApoio apoio={[apoio]}>
          <Selo tom={ESTADOS[estado].tom} quebra>
            {ESTADOS[estado].nome}
          </Selo>
        </ComApoio>
      ),
    },
    {
      key: 'valor',
      header: 'Valor',
      align: 'right',
      sortable: true,
      accessor: ({ valorCentavos }) => valorCentavos,
      render: ({ valorCentavos }) => formatarCentavos(valorCentavos),
    },
  ]

  return (
    <>
      <Janela
        open
        size="lg"
        aoFechar={aoFechar}
        title={`Pix a Pix — ${remessa.bancoNome} · ${nomeDaRemessa(remessa)}`}
        subtitulo={lidas && fraseDaContagem(contagemDaRemessa(remessa, presencas))}
        footer={
          podeReparar && (
            <>
              <Botao variante="secundario" disabled={!escolhidos.length} onClick={() => setReparo('marcar_paga')}>
                Marcar como pagos
              </Botao>
              <Botao variante="secundario" disabled={!escolhidos.length} onClick={() => setReparo('devolver')}>
                Devolver à fila
              </Botao>
              <Botao variante="secundario" disabled={!escolhidos.length} onClick={() => setReparo('voltou')}>
                O dinheiro voltou
              </Botao>
            </>
          )
        }
      >
        {(atual ?? anterior)?.erro && (
          <Aviso gravidade="impede">Não consegui ler as diárias desta remessa. Feche e abra de novo.</Aviso>
        )}
        {lidas ? (
          <DataTable
            columns={colunas}
            data={linhas}
            getRowId={({ etiqueta }) => etiqueta}
            emptyMessage="Esta remessa não guardou os Pix, um a um."
          />
        ) : (
          <Esqueleto linhas={5} />
        )}
      </Janela>
      {reparo && (
        <JanelaDeMotivo
          aberto
          titulo={REPAROS[reparo].titulo(escolhidos.length)}
          resumo={REPAROS[reparo].resumo}
          rotulo="Motivo (fica gravado na diária)"
          dica={REPAROS[reparo].exemplo}
          botao="Confirmar"
          perigo={reparo !== 'marcar_paga'}
          conferir={curto}
          oQueSeFazia={REPAROS[reparo].oQueSeFazia}
          fraseDoErro={fraseDaRemessa}
          aoFechar={() => setReparo(null)}
          aoConfirmar={reparar}
        />
      )}
    </>
  )
}
