/*
 * Runs the gate for suppliers' staff: the operator picks an event between yesterday and tomorrow
 * and records entries and exits by QR, or by hand with a reason. The chosen event drives two
 * reads, its credentials and the passages of its day, from which dentro works out who is inside.
 * That map feeds the count, the list and the direction of a manual passage. Both ways of recording
 * meet in registrar, which calls the server and puts the returned passage in passou, while errors
 * shown by gravar land in recusa.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { QrCode } from 'lucide-react'
import { useState } from 'react'
import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { somarDias } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useHoje } from '@/data/calendario/useHoje'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto, primeiroNome } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { noitesDaPorta } from '../porta/noitesDaPorta'
import type { AcessoDeTerceiro, CredencialDeTerceiro } from '../tipos'
import { acessosAindaDentro } from './acessos'
import { lerQrDaCredencial } from './codigoDaCredencial'
import { nomeDaNoite } from './useNoitesEmVolta'

const registrarAcessoDeTerceiro =
  noServidor<typeof import('./servidor/registrarAcessoDeTerceiro.funcao')>('registrarAcessoDeTerceiro')

const PASSAGEM = { entrada: 'Entrada liberada', saida: 'Saída registrada' } as const

/**
 * Both fields are optional because the caller spreads the result of a find that may be undefined;
 * zonas then falls back to an empty list and nothing is shown. The filter drops the 0 of an empty
 * list and an empty placa: zones Palco and Backstage without a vehicle give "Pode ir: Palco,
 * Backstage".
 */
const OndePodeIr = ({ zonas = [], placa }: Partial<Pick<CredencialDeTerceiro, 'zonas' | 'placa'>>) => {
  const partes = [zonas.length && `Pode ir: ${zonas.join(', ')}`, placa && `Veículo ${placa}`].filter(Boolean)
  return partes.length ? <p>{partes.join(' · ')}</p> : null
}

export function PortariaFornecedoresPage() {
  const hoje = useHoje()
  const { data: eventos, ...dosEventos } = useCollection(
    'eventos',
    onde('data', '>=', somarDias(hoje, -1)),
    onde('data', '<=', somarDias(hoje, 1)),
  )
  // De madrugada, quem sai é da noite que começou ontem.
  const deAgora = noitesDaPorta(eventos, useAgora())
  // What noitesDaPorta returns comes first, because noites[0] is the default choice; the other
  // events that are not cancelled follow by date. includes compares references, so avoiding
  // repeats relies on noitesDaPorta returning the same objects it received. The filter makes a new
  // array, so sort does not reorder eventos itself.
  const noites = [
    ...deAgora,
    ...eventos
      .filter(e => e.status !== 'Cancelado' && !deAgora.includes(e))
      .sort((a, b) => compararTexto(a.data, b.data)),
  ]
  const [escolhido, setEscolhido] = useState('')
  // Until the operator chooses, the event follows the first of noites and can change as the clock
  // advances; a choice fixes it.
  const eventoId = escolhido || noites[0]?.id || ''
  const noite = noites.find(({ id }) => id === eventoId)
  const [busca, setBusca] = useState('')
  // Holds the direction being scanned; null means the reader is closed.
  const [lendo, setLendo] = useState<AcessoDeTerceiro['tipo'] | null>(null)
  const [passou, setPassou] = useState<AcessoDeTerceiro | null>(null)
  const [recusa, setRecusa] = useState('')
  const { gravar, gravando } = useGravacao({ mostrarErro: setRecusa })
  // Hooks must run in the same order on every render, so without an event the collection is
  // swapped for semColecao instead of the call being skipped.
  const { data: credenciais, ...dasCredenciais } = useCollection(
    eventoId ? 'terceiros_credenciais' : semColecao,
    onde('eventoId', '==', eventoId),
  )
  const { data: doDia, ...dosAcessos } = useCollection(
    noite ? 'terceiros_acessos' : semColecao,
    onde('eventoData', '==', noite?.data ?? ''),
  )
  // doDia is read by date and can hold other events of the same day, so it is cut to this one
  // first. The map goes from a credential to its latest passage when that is an entry: in at 18:10
  // and out at 23:00 leaves it absent, in again at 23:30 puts it back with 23:30.
  const dentro = new Map(acessosAindaDentro(doDia.filter(a => a.eventoId === eventoId)).map(a => [a.credencialId, a]))
  const registrar = (tipo: AcessoDeTerceiro['tipo'], como: { qr: string } | { credencialId: string; motivo: string }) =>
    gravar(async () => {
      // Clears the previous success first, so that a refusal does not stand beside the notice of
      // someone else's passage.
      setPassou(null)
      setPassou(await registrarAcessoDeTerceiro({ eventoId, tipo, como }))
      return ''
    }, 'registrar a passagem')
  async function aMao(credencialId: string, nome: string) {
    // The direction comes from the records, not from the operator, and is fixed before the
    // question opens so that its title and the recorded passage agree.
    const tipo = dentro.has(credencialId) ? 'saida' : 'entrada'
    const motivo = await pedirTexto({
      titulo: `${tipo === 'entrada' ? 'Entrada' : 'Saída'} de ${nome} sem QR?`,
      rotulo: 'Motivo',
      ajuda: 'Fica no registro.',
      placeholder: 'Ex.: celular sem bateria',
      umaLinha: true,
      minimo: 5,
      maximo: 300,
      confirmar: 'Registrar',
    })
    if (motivo !== null) await registrar(tipo, { credencialId, motivo })
  }

  // This early return has to stay below the last hook call, since skipping hooks on some renders
  // breaks React.
  if (!noite)
    return (
      <Pagina>
        <TituloDaPagina />
        <AguardarLeitura leitura={estadoDasLeituras(dosEventos)} oQue="os eventos">
          <Vazio titulo="Nenhum evento agora" dica="A portaria mostra as noites de ontem, de hoje e de amanhã." />
        </AguardarLeitura>
      </Pagina>
    )
  // A cancelled credential stays in the list while its holder is inside, so that the exit can
  // still be recorded; after that it disappears.
  const achadas = credenciais
    .filter(
      c =>
        (c.status === 'autorizada' || dentro.has(c.id)) &&
        textoCasa(busca, c.pessoaNome, c.empresaNome, c.funcao, c.placa),
    )
    .sort((a, b) => compararTexto(a.pessoaNome, b.pessoaNome))
  return (
    <Pagina>
      <TituloDaPagina />
      <CampoForm label="Evento" data-sem-aviso>
        <SelecaoComBusca
          value={eventoId}
          ordenar={false}
          opcoes={noites.map(n => ({ id: n.id, nome: nomeDaNoite(n) }))}
          aoEscolher={setEscolhido}
        />
      </CampoForm>
      <div className="grid grid-cols-2 gap-3">
        {(['entrada', 'saida'] as const).map(tipo => (
          <Botao
            key={tipo}
            className="min-h-16"
            variante={tipo === 'saida' ? 'secundario' : undefined}
            disabled={gravando}
            icone={<QrCode aria-hidden size={20} />}
            onClick={() => setLendo(tipo)}
          >
            {tipo === 'entrada' ? 'Ler QR da entrada' : 'Ler QR da saída'}
          </Botao>
        ))}
      </div>
      {passou && (
        <Aviso gravidade="certo" papel="status">
          <p className="font-medium">
            {PASSAGEM[passou.tipo]}, {primeiroNome(passou.pessoaNome)}
          </p>
          <p>{[passou.funcao, passou.empresaNome, horaDoInstante(passou.em)].filter(Boolean).join(' · ')}</p>
          {passou.tipo === 'entrada' && <OndePodeIr {...credenciais.find(({ id }) => id === passou.credencialId)} />}
        </Aviso>
      )}
      {recusa && (
        <Aviso gravidade="impede" papel="alert">
          {recusa}
        </Aviso>
      )}
      <AguardarLeitura leitura={estadoDasLeituras(dasCredenciais, dosAcessos)} oQue="as credenciais">
        <div className="flex flex-wrap items-center gap-3">
          <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar nome, empresa ou placa…" />
          <p className="text-sm text-slate-600 tabular-nums">{dentro.size} dentro agora</p>
        </div>
        {!achadas.length &&
          (busca ? (
            <Vazio titulo="Ninguém credenciado com esta busca." aoLimpar={() => setBusca('')} />
          ) : (
            <Vazio
              titulo="Nenhuma credencial autorizada para este evento"
              dica="Quem for autorizado em Eventos → Fornecedores do evento aparece aqui na hora."
            />
          ))}
        <ul className="divide-y divide-slate-100">
          {achadas.map(({ id, pessoaNome, funcao, empresaNome, zonas, status }) => {
            const entrou = dentro.get(id)
            return (
              <li key={id} className="flex flex-wrap items-center gap-3 py-2.5 text-sm">
                <div className="min-w-0 flex-1 basis-56">
                  <p className="font-medium text-slate-900">{pessoaNome}</p>
                  <p className="text-slate-600">
                    {[funcao, empresaNome, zonas.join(', ')].filter(Boolean).join(' · ')}
                  </p>
                </div>
                {status === 'cancelada' && <Selo tom="grave">credencial cancelada</Selo>}
                {entrou && <Selo tom="ok">dentro desde {horaDoInstante(entrou.em)}</Selo>}
                <Botao variante="escritorio" disabled={gravando} onClick={() => void aMao(id, pessoaNome)}>
                  {entrou ? 'Saída sem QR' : 'Entrada sem QR'}
                </Botao>
              </li>
            )
          })}
        </ul>
      </AguardarLeitura>
      {lendo && (
        <LeitorQR
          titulo="Aponte para o QR da credencial"
          serve={texto => lerQrDaCredencial(texto) !== null}
          aoFechar={() => setLendo(null)}
          aoLer={qr => {
            // Closing the reader does not lose the direction: lendo in this closure keeps the
            // value of the render that created it, so registrar still receives it.
            setLendo(null)
            void registrar(lendo, { qr })
          }}
        />
      )}
    </Pagina>
  )
}
