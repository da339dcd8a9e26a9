/*
 * Shows a person the materials registered with them, either as a list with a history beside it or
 * as one material with its actions. The id from the portal's context picks between the two, and
 * both read the same 'materiais' part, so opening a material looks it up in the list already
 * loaded and asks for nothing of its own. Rows and detail take their badge from the same function,
 * so a material carries the same word in both places. Actions change nothing here: they navigate
 * to a request form with the material's id in the address.
 */
import { Footprints, type LucideIcon, Package, Radio, Shirt } from 'lucide-react'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { Valores } from '@/data/ui/pagina/Valores'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EstadoDaParte, VazioDoPortal } from '../moldura/blocos/estados'
import { BotaoDoPortal, CartaoDoPortal, GrupoDeLinhas, SeloDoPortal, type TomDoPortal } from '../moldura/blocos/kit'
import { CampoDeBusca, FiltroDeOpcoes, LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { diaComMes, prazoEmPalavras } from '../moldura/datasEmPalavras'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import type { EventoDoMaterial, MaterialComigo, OrigemDoMaterial } from './materiaisDaPessoa'
import type { MateriaisNoPortal } from './servidor/materiais'

/**
 * The Record type demands an entry for each origin, so a new OrigemDoMaterial does not compile
 * until it has a name and an icon here. The names also feed the search, the type filter and the
 * detail page.
 */
const ORIGENS: Readonly<Record<OrigemDoMaterial, { nome: string; icone: LucideIcon }>> = {
  uniforme: { nome: 'Uniforme', icone: Shirt },
  epi: { nome: 'EPI', icone: Footprints },
  equipamento: { nome: 'Equipamento', icone: Radio },
  outros: { nome: 'Outros', icone: Package },
}

const EVENTOS: Readonly<Record<EventoDoMaterial, string>> = { entrega: 'Recebido', devolucao: 'Devolvido' }

/**
 * The limit is exclusive: with 6 materials the list stands alone, and with 7 the search field
 * appears.
 */
const MUITOS = 6

/** O que mais importa de um material; a primeira que vale. */
function seloDoMaterial(
  { pedido, conferencia, devolverAte, situacaoDaTroca, trocaEm }: MaterialComigo,
  hoje: Dia,
): { palavra: string; tom: TomDoPortal } | null {
  // The order of these tests is the priority. A material with an open request and an overdue
  // exchange shows the request's word, not 'Passou da troca', so moving a line changes what people
  // see first.
  if (pedido) return { palavra: pedido, tom: 'neutro' }
  if (conferencia === 'nao_confere') return { palavra: 'Você avisou que não está certo', tom: 'neutro' }
  // A return date comes before any exchange date: what has to go back is not announced as
  // something to exchange.
  if (devolverAte) return { palavra: `Devolver. ${prazoEmPalavras(devolverAte, hoje)}`, tom: 'atencao' }
  if (situacaoDaTroca === 'vencida') return { palavra: 'Passou da troca', tom: 'grave' }
  // The assertion on trocaEm holds because materiaisDaPessoa gives 'vence' only when it has an
  // exchange date. Another producer of MaterialComigo must keep that pairing.
  if (situacaoDaTroca === 'vence') return { palavra: `Trocar até ${diaComMes(trocaEm!, hoje)}`, tom: 'atencao' }
  // A pending check comes last, so it shows only when nothing above applies. With no case left the
  // result is null and callers draw no badge.
  return conferencia === 'a_conferir' ? { palavra: 'Falta conferir', tom: 'atencao' } : null
}

/**
 * One piece gives just 'Bota', two give 'Bota, 2 peças'. It takes any object with a name and a
 * quantity, which lets materials and history steps share it.
 */
const comQuantidade = ({ nome, quantidade }: { nome: string; quantidade: number }) =>
  quantidade > 1 ? `${nome}, ${quantidade} peças` : nome

function LinhaDoMaterial({ material }: { material: MaterialComigo }) {
  const { hoje, ir } = usePortal()
  const { id, origem, tamanho, identificacao, entregueEm } = material
  const Icone = ORIGENS[origem].icone
  const selo = seloDoMaterial(material, hoje)
  // The supporting text joins only the parts that exist: size 38/40 with no identification starts
  // with 'Tamanho 38/40' and goes on to the delivery date. The capital is applied after the join
  // because any of the three parts may come first. The id is encoded because it becomes a segment
  // of the route.
  return (
    <LinhaDaLista
      icone={<Icone />}
      titulo={comQuantidade(material)}
      apoio={comInicialMaiuscula(
        [tamanho && `tamanho ${tamanho}`, identificacao, entregueEm && `desde ${diaComMes(entregueEm, hoje)}`]
          .filter(Boolean)
          .join(' · '),
      )}
      aoLado={selo && <SeloDoPortal tom={selo.tom}>{selo.palavra}</SeloDoPortal>}
      aoClicar={() => ir(`materiais/${encodeURIComponent(id)}`)}
    />
  )
}

function Comigo({ comigo }: { comigo: readonly MaterialComigo[] }) {
  const [busca, setBusca] = useState('')
  const [tipo, setTipo] = useState<OrigemDoMaterial | 'tudo'>('tudo')
  // This return has to stay below both useState calls, since React needs the same hooks in the
  // same order on each render, whether the list is empty or not.
  if (!comigo.length)
    return (
      <VazioDoPortal
        icone={<Package />}
        titulo="Nada registrado com você"
        texto="Quando a empresa entregar uniforme, EPI ou equipamento, ele aparece aqui."
      />
    )
  // Grouped from the full list and not from the results, so the counts in the type filter stay put
  // while the person types.
  const porTipo = agruparPor(comigo, ({ origem }) => origem)
  const muitos = comigo.length > MUITOS
  // The type narrows first and the search runs on what is left. The empty fallback covers a chosen
  // type that has no materials after the data changes. Besides the name, the search looks at the
  // identification, the origin's name and the CA, so typing 'EPI' can find a boot.
  const achados = buscarEOrdenar(tipo === 'tudo' ? comigo : (porTipo.get(tipo) ?? []), busca, ({ nome }) => nome, {
    extraDe: ({ identificacao, origem, ca }) => [identificacao, ORIGENS[origem].nome, ca].filter(Boolean).join(' '),
    manterOrdemSemBusca: true,
  })
  // The type filter needs a long list and more than one type, because with a single type it would
  // offer the same materials as 'Tudo'.
  return (
    <>
      {muitos && <CampoDeBusca valor={busca} mudar={setBusca} rotulo="Buscar material" />}
      {muitos && porTipo.size > 1 && (
        <FiltroDeOpcoes
          rotulo="Tipo"
          valor={tipo}
          mudar={setTipo}
          opcoes={[
            { id: 'tudo', nome: 'Tudo' },
            ...[...porTipo].map(([id, deles]) => ({ id, nome: ORIGENS[id].nome, n: deles.length })),
          ]}
        />
      )}
      {achados.length ? (
        <GrupoDeLinhas rotulo="Materiais comigo">
          {achados.map(material => (
            <LinhaDoMaterial key={material.id} material={material} />
          ))}
        </GrupoDeLinhas>
      ) : (
        <VazioDoPortal titulo="Nenhum material assim" texto="Mude a busca ou o tipo." />
      )}
    </>
  )
}

function Historico({ historico, haMaisNoHistorico }: MateriaisNoPortal) {
  const { hoje } = usePortal()
  if (!historico.length)
    return <VazioDoPortal titulo="Nenhum registro ainda" texto="Entregas, trocas e devoluções aparecem aqui." />
  // 'Registrado' stands in for an event the table lacks, and a missing reason is dropped before
  // the join, so no separator is left hanging. The closing note depends on the flag from the
  // server, as the list received may already be cut.
  return (
    <>
      <GrupoDeLinhas rotulo="Histórico">
        {historico.map(passo => (
          <LinhaDaLista
            key={passo.id}
            titulo={comQuantidade(passo)}
            apoio={[EVENTOS[passo.oQue] ?? 'Registrado', passo.motivo?.toLowerCase()].filter(Boolean).join(' · ')}
            direita={diaComMes(passo.quando, hoje)}
          />
        ))}
      </GrupoDeLinhas>
      {haMaisNoHistorico && <p className="text-sm text-slate-600">Há registros mais antigos. Para ver, peça ao RH.</p>}
    </>
  )
}

function ListaDeMateriais(dados: MateriaisNoPortal) {
  // Changing the view unmounts the other one, so the search and type chosen in Comigo start afresh
  // when the person comes back. Only Comigo gets a count: the history may arrive cut, and its
  // length would not be a total.
  const [vista, setVista] = useState<'comigo' | 'historico'>('comigo')
  return (
    <>
      <FiltroDeOpcoes
        rotulo="Mostrar"
        valor={vista}
        mudar={setVista}
        opcoes={[
          { id: 'comigo', nome: 'Comigo', n: dados.comigo.length },
          { id: 'historico', nome: 'Histórico' },
        ]}
      />
      {vista === 'comigo' ? <Comigo comigo={dados.comigo} /> : <Historico {...dados} />}
    </>
  )
}

function UmMaterial({ material }: { material: MaterialComigo }) {
  const { hoje, ir } = usePortal()
  // While this has no value, the optional calls below hide the exchange and loss buttons. The
  // check button does not depend on it.
  const abertos = useTiposAbertos()
  const { id, origem, tamanho, identificacao, ca, entregueEm, trocaEm, devolverAte, conferencia } = material
  const selo = seloDoMaterial(material, hoje)
  // Empty values stay in the rows as null, and Valores receives them that way. The const assertion
  // keeps each row a label and value pair instead of a loose array.
  const linhas = [
    ['Tipo', ORIGENS[origem].nome],
    ['Tamanho', tamanho],
    ['Identificação', identificacao],
    ['Certificado (CA)', ca],
    ['Recebido em', entregueEm && diaComMes(entregueEm, hoje)],
    ['Trocar em', trocaEm && diaComMes(trocaEm, hoje)],
    ['Devolver até', devolverAte && diaComMes(devolverAte, hoje)],
  ] as const
  // The id sent here is what ties the request to the material later: materiaisDaPessoa compares it
  // with dados.material, so both must use the same form.
  const pedir = (tipo: string) => ir(`pedir/${tipo}?material=${encodeURIComponent(id)}`)
  // The check button shows for 'nao_confere' as well as 'a_conferir', so someone who said the
  // material was wrong can answer again. It goes away once conferencia is null.
  return (
    <>
      {selo && <SeloDoPortal tom={selo.tom}>{selo.palavra}</SeloDoPortal>}
      <CartaoDoPortal className="p-4">
        <Valores letraGrande linhas={linhas} />
      </CartaoDoPortal>
      <div className="flex flex-col gap-2 sm:flex-row sm:flex-wrap">
        {conferencia && (
          <BotaoDoPortal aoClicar={() => pedir('conferencia_material')}>Conferir este material</BotaoDoPortal>
        )}
        {abertos?.has('uniforme_troca') && (
          <BotaoDoPortal tipo="segundo" aoClicar={() => pedir('uniforme_troca')}>
            Pedir a troca
          </BotaoDoPortal>
        )}
        {abertos?.has('material_perda') && (
          <BotaoDoPortal tipo="segundo" aoClicar={() => pedir('material_perda')}>
            Perdi este material
          </BotaoDoPortal>
        )}
      </div>
    </>
  )
}

export function TelaMateriais() {
  const { id } = usePortal()
  const estado = usePortalMeu('materiais')
  // This is undefined in three cases: no id, data not yet here, or an id outside the list. That is
  // why the title falls back to 'Material', and why the not-found notice sits inside the function
  // given to EstadoDaParte.
  const material = estado.dados?.comigo.find(dele => dele.id === id)
  if (id)
    return (
      <>
        <CabecalhoDaTela titulo={material ? comQuantidade(material) : 'Material'} voltarPara="materiais" />
        <EstadoDaParte estado={estado} oQue="o material">
          {() =>
            material ? (
              <UmMaterial material={material} />
            ) : (
              <VazioDoPortal titulo="Este material não está com você" texto="Ele pode ter sido devolvido." />
            )
          }
        </EstadoDaParte>
      </>
    )
  return (
    <>
      <CabecalhoDaTela titulo="Meus materiais" apoio="O que está registrado com você." voltarPara="" />
      <EstadoDaParte estado={estado} oQue="os materiais" linhas={5}>
        {dados => <ListaDeMateriais {...dados} />}
      </EstadoDaParte>
    </>
  )
}
