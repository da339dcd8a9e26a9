/*
 * Shows which collection messages would go out under the rules in props; the component itself only
 * displays the plan. Three collections and two registries are read, a memo turns them into one
 * list of titles and hands it to planoDaRegua, and the table draws the planned sends. The same
 * readings also go to estadoDasLeituras, which holds back the content and the counts until all of
 * them have answered. Because the plan depends on the props, changing a step, a profile or the
 * WhatsApp state recomputes it.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useContatosDosClientes } from '@/cadastro/clientes/useContatosDosClientes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { DataTable } from '@/data/ui/listas/DataTable'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import type { CobrancaAutomatica } from '@/folha/parametros/cobrancaAutomatica'
import { capaParaARegua } from '../agrupada/capaParaARegua'
import { saldoPeloResumo } from '../agrupada/situacaoDaCobranca'
import { comAsDosGrupos, faturasPausadas, promessasDasFaturas } from '../pausaDaCobranca'
import { planoDaRegua } from '../planoDaRegua'
import { nomeDaCarta, quandoDaEtapa } from '../regua'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'

interface Props {
  regua: CobrancaAutomatica
  whatsappConectado: boolean
}

export function OQueSaiHoje({ regua: { etapas, perfis, whatsappModelo }, whatsappConectado }: Props) {
  const { clientes, hoje, ...cadastros } = useCadastrosDaCobranca()
  const { porId: contatos, ...dosContatos } = useContatosDosClientes()
  const leituras = [
    useCollection('faturas', onde('status', '==', 'Emitida')),
    useCollection('cobrancas_agrupadas', onde('status', '==', 'ativa')),
    useCollection('faturas_cobranca'),
  ] as const
  const [{ data: emitidas }, { data: grupos }, { data: acompanhamentos }] = leituras
  // The plan and the titulos index leave the same memo because both come from the same faturas
  // list: the plan refers to titles by id, and the columns look the number back up in the index.
  const { plano, titulos } = useMemo(() => {
    // Has to come before the covers are built, since capaParaARegua takes the paused set too.
    const pausadas = faturasPausadas(acompanhamentos, hoje)
    const porId = mapaPorId(emitidas)
    // Group covers enter the list beside the ordinary invoices. A group for which capaParaARegua
    // gives nothing becomes an empty array and vanishes in flatMap: 10 invoices and 3 groups, one
    // without a cover, make 12 titles.
    const faturas = [
      ...emitidas,
      ...grupos.flatMap(grupo => capaParaARegua(grupo, saldoPeloResumo(grupo), porId, pausadas) ?? []),
    ]
    // A customer with no contacts stays in the list, with contatosPorSetor undefined.
    const comContatos = clientes.map(cliente => ({
      ...cliente,
      contatosPorSetor: contatos.get(cliente.id)?.contatosPorSetor,
    }))
    return {
      titulos: mapaPorId(faturas),
      plano: planoDaRegua({
        etapas,
        perfis,
        faturas,
        pausadas,
        promessas: comAsDosGrupos(promessasDasFaturas(acompanhamentos), grupos),
        hoje,
        clientes: comContatos,
        whatsapp: { conectado: whatsappConectado, template: whatsappModelo.nome },
      }),
    }
  }, [
    whatsappConectado,
    whatsappModelo.nome,
    etapas,
    perfis,
    emitidas,
    grupos,
    acompanhamentos,
    clientes,
    contatos,
    hoje,
  ])
  const leitura = estadoDasLeituras(...leituras, cadastros, dosContatos)
  // While this is false the dialog has no support text, so counts taken from half-loaded data
  // never appear.
  const leu = !leitura.carregando && !leitura.erro
  return (
    <BlocoDaJanela
      titulo="O que sai na próxima rodada"
      apoio={leu && `${pluralizar(plano.enviar.length, 'mensagem', 'mensagens')} · ${plano.semEmail} sem e-mail`}
    >
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        <ListaDeAvisos aVista={2}>
          {plano.avisos.map(aviso => (
            <Aviso key={aviso}>{aviso}</Aviso>
          ))}
        </ListaDeAvisos>
        <DataTable
          pageSize={5}
          data={plano.enviar}
          getRowId={envio => envio.faturaId}
          emptyMessage="Nenhuma etapa a mandar hoje."
          columns={[
            {
              key: 'cliente',
              header: 'Cliente',
              render: envio => <ComApoio apoio={[envio.destinatario]}>{envio.clienteNome}</ComApoio>,
            },
            { key: 'numero', header: 'Nº', render: envio => titulos.get(envio.faturaId)?.numero },
            {
              key: 'etapa',
              header: 'Etapa',
              // The assertion holds as long as planoDaRegua returns only ids from the faturas it
              // was given, covers included.
              render: ({ etapa, faturaId }) => (
                <ComApoio apoio={[quandoDaEtapa(etapa)]}>{nomeDaCarta(titulos.get(faturaId)!, etapa)}</ComApoio>
              ),
            },
          ]}
        />
      </AguardarLeitura>
    </BlocoDaJanela>
  )
}
