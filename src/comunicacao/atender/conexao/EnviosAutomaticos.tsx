/*
 * Lets an administrator switch the automatic WhatsApp notices on or off, and shows the latest
 * entries of the sending queue beneath the switches. The settings document and the queue are two
 * separate reads, and neither the switches nor the table appear until both have arrived without
 * error. Each tick is saved at once through `mudar`, with no draft and no save button. The
 * checkboxes take their state from the settings read, not from local state.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { setItem } from '@/data/gravacao/itens'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { avisosPorId, catalogoDeAvisos } from '../../avisar/catalogoDeAvisos'
import { DOCUMENTO_DOS_ENVIOS, type EnviosPeloWhatsApp } from '../../conversas/conexao'
import { itemDeEnvioLigado, rotulosDoEnvio } from '../../conversas/rotulos'
import { formatarTelefone } from '../../conversas/telefone'
import type { EstadoDoEnvio, ItemDaFilaWhatsApp } from '../../tipos'

/**
 * Mandatory notices are left out, so nobody is offered a switch for them. The filter also
 * guarantees a non-empty `chaveWhatsapp`, and the `!` assertions in the list of switches depend on
 * that.
 */
const PELO_WHATSAPP = catalogoDeAvisos.filter(({ chaveWhatsapp, obrigatorio }) => chaveWhatsapp && obrigatorio !== true)
const ULTIMOS = 50

/**
 * Partial on purpose: a state without an entry falls back to the neutral tone in the column.
 */
const TONS: Readonly<Partial<Record<string, Tom>>> = { enviado: 'ok', erro: 'grave', pendente: 'aCaminho' }
/**
 * `saindo` is shown as `pendente`, so both the label and the tone must be looked up through this
 * function and not from the raw state.
 */
const estadoVisivel = ({ estado }: ItemDaFilaWhatsApp): EstadoDoEnvio => (estado === 'saindo' ? 'pendente' : estado)

const COLUNAS: Coluna<ItemDaFilaWhatsApp>[] = [
  { key: 'quando', header: 'Quando', render: ({ criadoEm, enviadoEm }) => dataHoraBr(enviadoEm ?? criadoEm) },
  {
    key: 'aviso',
    header: 'Aviso',
    cede: { peso: 1, minimoPx: 140 },
    // A notice whose id is no longer in the catalogue still gets a readable cell, since the row
    // falls back to its own `item`.
    render: ({ aviso, item }) => avisosPorId.get(aviso)?.nome ?? item,
  },
  {
    key: 'para',
    header: 'Para',
    cede: { peso: 1, minimoPx: 160 },
    render: ({ nomeContato, telefone }) => <ComApoio apoio={[formatarTelefone(telefone)]}>{nomeContato}</ComApoio>,
  },
  {
    key: 'estado',
    header: 'Situação',
    // The reason sits under the badge, so a failed send can explain itself in the same cell.
    render: item => (
      <ComApoio apoio={[item.motivo]}>
        <Selo tom={TONS[estadoVisivel(item)] ?? 'neutro'}>{rotulosDoEnvio[estadoVisivel(item)]}</Selo>
      </ComApoio>
    ),
  },
]

/** O que o sistema manda sozinho pelo número oficial: quais avisos podem sair, e o que houve com os últimos. */
export function EnviosAutomaticos() {
  const ajustes = useDoc<EnviosPeloWhatsApp & { id: string }>('config', DOCUMENTO_DOS_ENVIOS)
  // Descending order has to come with the limit: together they give the 50 newest entries by
  // creation. The "Quando" column prefers `enviadoEm`, so an entry created at 9:00 and sent at
  // 11:00 shows 11:00 but keeps its place by 9:00.
  const fila = useCollection('wa_fila', ordenarPor('criadoEm', 'desc'), limitar(ULTIMOS))
  const { gravar, gravando } = useGravacao()
  // Without this permission the fieldset is disabled, while the table of recent sends remains
  // readable.
  const podeMudar = administraAEmpresaToda(useAuth().ator)
  const { carregando, erro } = estadoDasLeituras(ajustes, fila)
  const { data } = ajustes
  // Takes just the part that changed: `{ ligado }` for the main switch, or `{ itens: { [key]:
  // ligado } }` for one notice. It does not resend the other settings held in `data`.
  const mudar = (mudanca: EnviosPeloWhatsApp) =>
    gravar(async () => {
      // Awaited before the sentence is returned, so a failed write rejects and the success text is
      // not produced.
      await setItem('config', DOCUMENTO_DOS_ENVIOS, mudanca)
      return 'Envios automáticos salvos.'
    }, 'salvar os envios')

  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="Os avisos de cada parte do sistema que podem sair também pelo número oficial.">
        Envios automáticos
      </CabecalhoDoCartao>
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      {carregando && <Esqueleto linhas={4} />}
      {!erro && !carregando && (
        <>
          <fieldset disabled={gravando || !podeMudar} className="mb-4 flex min-w-0 flex-col">
            <LinhaDeMarcar checked={data?.ligado === true} aoMudar={ligado => mudar({ ligado })}>
              Mandar avisos pelo WhatsApp
            </LinhaDeMarcar>
            {data?.ligado &&
              PELO_WHATSAPP.map(({ id, nome, descricao, chaveWhatsapp }) => (
                <LinhaDeMarcar
                  key={id}
                  className="ml-6"
                  detalhe={descricao}
                  checked={itemDeEnvioLigado(data, chaveWhatsapp!)}
                  aoMudar={ligado => mudar({ itens: { [chaveWhatsapp!]: ligado } })}
                >
                  {nome}
                </LinhaDeMarcar>
              ))}
          </fieldset>
          <DataTable
            columns={COLUNAS}
            data={fila.data}
            getRowId={({ id }) => id}
            emptyMessage="Nenhum aviso saiu pelo WhatsApp ainda."
          />
        </>
      )}
    </SecaoDaPagina>
  )
}
